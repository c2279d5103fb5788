#include "platform/net/http.h"

#include <curl/curl.h>
#include <strings.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdio>
#include <map>
#include <mutex>
#include <thread>

#include "platform/data/files.h"

namespace platform {

// What the main thread and the worker share of a transfer.
struct HttpJob {
  HttpRequest request;
  std::string part;  // the body's file while it grows
  std::atomic<float> progress = 0;
  std::atomic<bool> aborted = false;
  bool done = false;  // this and the result belong to the main thread
  HttpResult result;
};

namespace {

constexpr long kPatience = 10, kPostPatience = 15;  // s, without a byte
constexpr int64_t kMostInMemory = 64 << 20, kMostInFile = int64_t{2} << 30;

// Spaces and letters beyond ASCII may stand in addresses and in the player's directories.
std::string EscapeAddress(const std::string& url) {
  std::string escaped;
  for (const char c : url) {
    char code[4];
    if (c > ' ' && c < 0x7F) escaped += c;
    else escaped.append(code, static_cast<size_t>(std::snprintf(code, sizeof(code), "%%%02X", c & 0xFF)));
  }
  return escaped;
}

std::string HeaderLine(const std::string& name, const std::string& value) {
  std::string line = value.empty() ? name + ';' : name + ": " + value;  // the library's form for one without a value
  std::erase_if(line, [](char c) { return c == '\r' || c == '\n' || c == '\0'; });  // one header stays one
  return line;
}

// A transfer on the worker thread.
class Transfer {
 public:
  explicit Transfer(std::shared_ptr<HttpJob> job) : job_(std::move(job)) {
    const HttpRequest& request = job_->request;
    left_ = job_->part.empty() ? kMostInMemory : kMostInFile;
    if (request.most > 0) left_ = request.most;
    if (!job_->part.empty()) {
      MakeDirectory(request.file.substr(0, request.file.rfind('/')));
      file_.reset(std::fopen(job_->part.c_str(), "wb"));
      if (!file_) throw FileError("cannot write " + request.file);
    }
    Set(CURLOPT_URL, EscapeAddress(request.url).c_str());
    Set(CURLOPT_PROTOCOLS_STR, "http,https,file");
    Set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    Set(CURLOPT_FOLLOWLOCATION, 1L);
    Set(CURLOPT_MAXREDIRS, 10L);
    Set(CURLOPT_NOSIGNAL, 1L);
    Set(CURLOPT_TIMEOUT, static_cast<long>(request.timeout));
    Set(CURLOPT_CONNECTTIMEOUT, kPatience);
    Set(CURLOPT_ERRORBUFFER, error_text_);
    Set(CURLOPT_WRITEFUNCTION, &Transfer::TakeBody);
    Set(CURLOPT_WRITEDATA, this);
    Set(CURLOPT_HEADERFUNCTION, &Transfer::TakeHeader);
    Set(CURLOPT_HEADERDATA, this);
    Set(CURLOPT_NOPROGRESS, 0L);
    Set(CURLOPT_XFERINFOFUNCTION, &Transfer::TakeProgress);
    Set(CURLOPT_XFERINFODATA, this);
    AddHeader("Expect:");  // no waiting for leave to send a large body
    if (request.method == "POST") {
      Set(CURLOPT_FRESH_CONNECT, 1L);  // the library repeats by itself what fails on a used connection
      Set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
      Set(CURLOPT_POSTFIELDS, request.body.data());
      AddHeader("Content-Type:");  // none but the caller's own
    }
    for (const auto& [name, value] : request.headers) AddHeader(HeaderLine(name, value));
    Set(CURLOPT_HTTPHEADER, headers_);
    const std::string_view url = request.url;
    if (url.starts_with("http://127.0.0.1") || url.starts_with("http://localhost")) Set(CURLOPT_PROXY, "");
  }
  Transfer(const Transfer&) = delete;
  ~Transfer() { curl_slist_free_all(headers_); }

  CURL* Handle() const { return easy_.get(); }
  const std::shared_ptr<HttpJob>& Job() const { return job_; }

  HttpResult Finish(CURLcode code) {
    if (file_ && std::fclose(file_.release()) != 0 && code == CURLE_OK) code = CURLE_WRITE_ERROR;
    long status = 0;
    curl_easy_getinfo(Handle(), CURLINFO_RESPONSE_CODE, &status);
    if (code == CURLE_OK && status == 0) status = 200;  // a file was found
    result_.status = static_cast<int>(status);
    const char* url = nullptr;
    curl_easy_getinfo(Handle(), CURLINFO_EFFECTIVE_URL, &url);
    result_.url = url ? url : "";
    if (code != CURLE_OK) {
      const bool data = code == CURLE_WRITE_ERROR || code == CURLE_BAD_CONTENT_ENCODING;
      result_.error = data ? HttpResult::Error::Data : HttpResult::Error::Connection;
      result_.error_text = *error_text_ ? error_text_ : curl_easy_strerror(code);
      if (left_ < 0) result_.error_text = "the reply is too long";
    } else if (status >= 400) {
      result_.error = HttpResult::Error::Protocol;
      result_.error_text = status_line_;
    }
    return std::move(result_);
  }

 private:
  template <class T>
  void Set(CURLoption option, T value) {
    curl_easy_setopt(Handle(), option, value);
  }
  void AddHeader(const std::string& line) { headers_ = curl_slist_append(headers_, line.c_str()); }

  bool Fits(size_t count) { return (left_ -= static_cast<int64_t>(count)) >= 0; }

  static size_t TakeBody(const char* bytes, size_t, size_t count, Transfer* to) {
    if (!to->Fits(count)) return 0;
    if (to->file_) return std::fwrite(bytes, 1, count, to->file_.get());
    to->result_.body.append(bytes, count);
    return count;
  }

  static size_t TakeHeader(const char* bytes, size_t, size_t count, Transfer* to) {
    if (!to->Fits(count)) return 0;
    std::string_view line(bytes, count);
    while (!line.empty() && (line.back() == '\r' || line.back() == '\n' || line.back() == ' ')) line.remove_suffix(1);
    const size_t colon = line.find(':');
    if (line.starts_with("HTTP/")) {  // after a redirect a new answer begins
      to->status_line_ = line;
      to->result_.headers.clear();
    } else if (colon != line.npos) {
      const size_t value = std::min(line.find_first_not_of(' ', colon + 1), line.size());
      to->result_.headers.emplace_back(line.substr(0, colon), line.substr(value));
    }
    return count;
  }

  // Also called when nothing moves. The library's own limit means the average of some seconds, and comes late.
  static int TakeProgress(Transfer* to, curl_off_t total, curl_off_t now, curl_off_t, curl_off_t sent) {
    if (total > 0) to->job_->progress = static_cast<float>(now) / static_cast<float>(total);
    const auto time = std::chrono::steady_clock::now();
    if (std::exchange(to->moved_, now + sent) != now + sent) to->moved_at_ = time;
    return time - to->moved_at_ > std::chrono::seconds(to->job_->request.method == "POST" ? kPostPatience : kPatience);
  }

  std::shared_ptr<HttpJob> job_;
  std::unique_ptr<CURL, void (*)(CURL*)> easy_{curl_easy_init(), curl_easy_cleanup};
  curl_slist* headers_ = nullptr;
  std::unique_ptr<std::FILE, int (*)(std::FILE*)> file_{nullptr, std::fclose};
  std::string status_line_;
  HttpResult result_;
  int64_t left_ = 0;  // bytes that may still come
  curl_off_t moved_ = 0;
  std::chrono::steady_clock::time_point moved_at_ = std::chrono::steady_clock::now();
  char error_text_[CURL_ERROR_SIZE] = "";
};

void Discard(const HttpJob& job) {
  if (!job.part.empty()) std::remove(job.part.c_str());
}

// On the main thread: the file appears under its name, unless the transfer was aborted meanwhile.
void Deliver(HttpJob& job, HttpResult result) {
  if (job.aborted || result.status / 100 != 2 || result.error != HttpResult::Error::None) {
    Discard(job);
  } else if (!job.part.empty() && std::rename(job.part.c_str(), job.request.file.c_str()) != 0) {
    Discard(job);
    result.error = HttpResult::Error::Data;
    result.error_text = "cannot write " + job.request.file;
  }
  if (job.done) return;
  job.result = std::move(result);
  job.progress = 1;
  job.done = true;
}

class Worker {
 public:
  void Start(std::shared_ptr<HttpJob> job) {
    {
      std::lock_guard hold(lock_);
      starting_.push_back(std::move(job));
    }
    Wake();
  }
  void Wake() { curl_multi_wakeup(multi_.get()); }

 private:
  void Run(std::stop_token stop) {
    const std::stop_callback wake(stop, [this] { Wake(); });
    while (!stop.stop_requested()) {
      std::vector<std::shared_ptr<HttpJob>> starting;
      {
        std::lock_guard hold(lock_);
        starting.swap(starting_);
      }
      for (auto& job : starting) Begin(std::move(job));
      for (auto next = running_.begin(); next != running_.end();) {
        const auto at = next++;
        if (at->second->Job()->aborted) Remove(at);
      }
      int count = 0;
      curl_multi_perform(multi_.get(), &count);
      while (const CURLMsg* message = curl_multi_info_read(multi_.get(), &count)) {
        const auto at = running_.find(message->easy_handle);
        Post([job = at->second->Job(), result = at->second->Finish(message->data.result)]() mutable {
          Deliver(*job, std::move(result));
        });
        Forget(at);
      }
      curl_multi_poll(multi_.get(), nullptr, 0, 1000, nullptr);
    }
    while (!running_.empty()) Remove(running_.begin());
  }

  using Running = std::map<CURL*, std::unique_ptr<Transfer>>;

  void Begin(std::shared_ptr<HttpJob> job) {
    try {
      auto transfer = std::make_unique<Transfer>(job);
      curl_multi_add_handle(multi_.get(), transfer->Handle());
      running_[transfer->Handle()] = std::move(transfer);
    } catch (const FileError& error) {
      HttpResult result{.error = HttpResult::Error::Data, .error_text = error.what()};
      Post([job, result] { Deliver(*job, result); });
    }
  }
  void Forget(Running::iterator at) {
    curl_multi_remove_handle(multi_.get(), at->first);
    running_.erase(at);
  }
  void Remove(Running::iterator at) {
    Discard(*at->second->Job());
    Forget(at);
  }

  std::unique_ptr<CURLM, CURLMcode (*)(CURLM*)> multi_{curl_multi_init(), curl_multi_cleanup};
  Running running_;  // of the worker thread
  std::mutex lock_;
  std::vector<std::shared_ptr<HttpJob>> starting_;
  std::jthread thread_{[this](std::stop_token stop) { Run(stop); }};  // last: it uses all of the above
};

Worker& TheWorker() {
  static Worker worker;
  return worker;
}

}  // namespace

std::string HttpResult::Header(std::string_view name) const {
  for (const auto& [key, value] : headers)
    if (key.size() == name.size() && strncasecmp(key.data(), name.data(), name.size()) == 0) return value;
  return "";
}

HttpTransfer::HttpTransfer(HttpRequest request) : job_(std::make_shared<HttpJob>()) {
  if (!request.file.empty()) job_->part = PrivateName(request.file);
  job_->request = std::move(request);
  TheWorker().Start(job_);
}

HttpTransfer& HttpTransfer::operator=(HttpTransfer&& other) noexcept {
  Abort();
  job_ = std::move(other.job_);
  return *this;
}

bool HttpTransfer::Done() const { return !job_ || job_->done; }
float HttpTransfer::Progress() const { return job_ ? job_->progress.load() : 0; }

const HttpResult& HttpTransfer::Result() const {
  static const HttpResult none;
  return Done() && job_ ? job_->result : none;
}

HttpResult HttpTransfer::Take() { return Done() && job_ ? std::move(job_->result) : HttpResult(); }

void HttpTransfer::Abort() {
  if (Done()) return;
  job_->aborted = true;
  job_->result = {.error = HttpResult::Error::Connection, .error_text = "Request aborted"};
  job_->done = true;
  TheWorker().Wake();
}

Task<HttpResult> Fetch(HttpRequest request, std::stop_token stop, std::function<void(float)> progress) {
  HttpTransfer transfer(std::move(request));
  co_await Until(
      [&] {
        if (progress) progress(transfer.Progress());
        return transfer.Done();
      },
      stop);
  HttpResult result = transfer.Take();
  if (result.error != HttpResult::Error::None) throw HttpError(std::move(result));
  co_return result;
}

}  // namespace platform
