#pragma once
// Lists that the server keeps current while somebody looks at them: who is online, who can be challenged. A manager has
// one as its member, screens watch it:
//
//   Polled<GuildStatus> status{"/korvandel/guild/status"};            // in the manager
//
//   Scope watch_ = Guild::Instance().status.Watch();                 // in the screen
//   status.Now.Subscribe(this, [this](const GuildStatus& now) { members.Refresh(); });
//   status.Refused.Subscribe(this, [this] { Dismiss(); });
//
// A screen that shows nothing without the list calls Refresh first.

#include <algorithm>

#include "net/exception_helper.h"
#include "net/network_helper.h"
#include "platform/run/value.h"

namespace game {

// Such replies begin with it. Items have Key() and Apply(change).
template <class Item, class Change>
struct Listing {
  int Type = 0;          // 1: whole, 2: changes
  std::string VTag;      // sent with the next question
  int64_t Pause = 5000;  // ms until then, at least 5000; 0: there is none
  std::vector<Item> Full;
  std::map<std::string, Change> Incremental;  // by the item's key

  // Changes get the list that they are about. Of two items with one key, the later one changes.
  void Follow(const Listing& last) {
    if (Type == 1) return;
    Full = last.Full;
    if (Type != 2) return;
    std::map<std::string, Item*> items;
    for (Item& item : Full) items[item.Key()] = &item;
    for (const auto& [key, change] : Incremental)
      if (const auto found = items.find(key); found != items.end()) found->second->Apply(change);
  }
  void Json(JsonFields& f) { f("type", Type)("vtag", VTag)("full", Full)("incremental", Incremental); }
};

class PollLoop : public Owner {
 public:
  Signal<> Refused;  // or nothing there any more: it stops, and its screens close
  std::function<void(std::exception_ptr)> explain = ExceptionHelper::HandleServerException;  // a refusal, to the player

  [[nodiscard]] Scope Watch();  // asks now and every 5 s, until the last scope is closed
  Task<bool> Refresh();         // for the player who waits: with the mask and the retry dialog
  void Hurry();                 // what is watched has just been changed: asks at once

 protected:
  virtual Task<bool> Ask() = 0;  // false: there is nothing any more. It throws
  virtual int64_t Pause() const = 0;

 private:
  void Begin(int64_t wait);  // ms until the first question
  Task<> Run(int64_t wait);
  Task<bool> AskWithMask();
  int watchers_ = 0;
  Task<> loop_;
  Task<bool> refresh_;
};

template <class Reply>
class Polled : public PollLoop {
 public:
  explicit Polled(std::string path, std::function<Params()> query = {})
      : path_(std::move(path)), query_(std::move(query)) {}
  ~Polled() { this->EndTasks(); }
  Value<Reply> Now;  // lists are whole here

 private:
  Params About() const { return query_ ? query_() : Params(); }
  Task<bool> Ask() override {
    Params query = About();
    if (std::exchange(about_, query) != query) Now = Reply();  // another list begins anew
    query.Set("vtag", Now->VTag);
    Response<Reply> response = co_await NetworkHelper::SimpleGetRequestAsync<Reply>(path_, std::move(query));
    if (About() != about_) co_return co_await Ask();
    response.ThrowIfRefused();
    if (!response.Data) co_return false;
    response.Data->Follow(Now);
    Now = std::move(*response.Data);
    co_return true;
  }
  int64_t Pause() const override { return Now->Pause; }

  const std::string path_;
  const std::function<Params()> query_;
  Params about_ = About();  // the list that Now is
};

// What was seen stays where it is, under the finger, whatever has changed about it; others come below.
class ShownOrder {
 public:
  template <class Items, class KeyOf>
  void Keep(Items& items, KeyOf key) {
    std::ranges::stable_sort(items, {}, [&](const auto& item) {
      const auto seen = places_.find(std::invoke(key, item));
      return seen == places_.end() ? places_.size() : seen->second;
    });
    for (const auto& item : items) places_.try_emplace(std::invoke(key, item), places_.size());
  }
  void Forget() { places_.clear(); }  // the next list stands in its own order

 private:
  std::map<std::string, size_t> places_;  // by key
};

}  // namespace game
