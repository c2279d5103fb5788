#include "client.h"

#include <curl/curl.h>

#include <algorithm>
#include <memory>

namespace game::devserver {

Answer Ask(const std::string& url, const std::string& body, const std::string& header) {
  static const std::unique_ptr<CURL, void (*)(CURL*)> kept(curl_easy_init(), curl_easy_cleanup);
  CURL* curl = kept.get();
  curl_easy_reset(curl);
  Answer answer;
  curl_easy_setopt(curl, CURLOPT_URL, url.c_str());
  curl_easy_setopt(curl, CURLOPT_NOPROXY, "*");
  curl_easy_setopt(curl, CURLOPT_WRITEDATA, &answer.body);
  curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, +[](char* bytes, size_t size, size_t count, std::string* to) {
    to->append(bytes, size * count);
    return size * count;
  });
  curl_easy_setopt(curl, CURLOPT_HEADERDATA, &answer.headers);
  curl_easy_setopt(curl, CURLOPT_HEADERFUNCTION,
                   +[](char* bytes, size_t size, size_t count, std::map<std::string, std::string>* to) {
                     const std::string line(bytes, size * count);
                     const size_t colon = line.find(": ");
                     if (colon == std::string::npos) return line.size();
                     std::string name = line.substr(0, colon);
                     std::transform(name.begin(), name.end(), name.begin(), ::tolower);
                     (*to)[name] = line.substr(colon + 2, line.size() - colon - 4);
                     return line.size();
                   });
  if (!body.empty()) curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE, static_cast<long>(body.size()));
  if (!body.empty()) curl_easy_setopt(curl, CURLOPT_POSTFIELDS, body.c_str());
  curl_slist* headers = curl_slist_append(nullptr, "Expect:");
  if (!body.empty()) headers = curl_slist_append(headers, "Content-Type: application/json");
  if (!header.empty()) headers = curl_slist_append(headers, header.c_str());
  curl_easy_setopt(curl, CURLOPT_HTTPHEADER, headers);
  long status = 0;
  if (curl_easy_perform(curl) == CURLE_OK) curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
  curl_slist_free_all(headers);
  answer.status = static_cast<int>(status);
  return answer;
}

}  // namespace game::devserver
