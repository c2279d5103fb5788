/*
 * Turns JSON text into a tree of values and back, reads those values leniently, and gives the
 * record reader its strict checks. Parse feeds the reader's events to a builder that keeps the
 * open containers on a stack, and Text walks the finished tree into a writer. Lookups answer a
 * miss with one shared null, so they can be chained without checks. The strict Read functions rest
 * on the lenient readers and throw JsonError when a value doesn't fit.
 */
#include "platform/data/json.h"

#include <charconv>
#include <cmath>
#include <mutex>
#include <set>

#include <rapidjson/error/en.h>
#include <rapidjson/reader.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include "platform/run/life.h"

namespace platform {
namespace {

const Json kNull;

// Builds a value from the reader's events; the stack holds the open lists and objects.
class Builder : public rapidjson::BaseReaderHandler<rapidjson::UTF8<>, Builder> {
 public:
  Json root;

  bool Null() { return Put(Json()); }
  bool Bool(bool value) { return Put(value); }
  bool Int(int value) { return Put(value); }
  bool Uint(unsigned value) { return Put(value); }
  bool Int64(int64_t value) { return Put(value); }
  bool Uint64(uint64_t value) { return Put(static_cast<double>(value)); }
  bool Double(double value) { return Put(value); }
  bool String(const char* text, rapidjson::SizeType size, bool) { return Put(std::string(text, size)); }
  bool Key(const char* text, rapidjson::SizeType size, bool) {
    // Each open container has its own slot, so an outer name waits while an inner object is read.
    // For {"a":{"b":1}} the slots are "a" and "b"; closing the inner object drops "b", and the
    // object goes in under "a".
    keys_.back().assign(text, size);
    return true;
  }
  bool StartObject() { return Open(Json::Object{}); }
  bool StartArray() { return Open(Json::Array{}); }
  bool EndObject(rapidjson::SizeType) { return Close(); }
  bool EndArray(rapidjson::SizeType) { return Close(); }

 private:
  bool Open(Json value) {
    if (open_.size() >= 512) return false;  // deeper values would overflow the stack when they are destroyed
    open_.push_back(std::move(value));
    keys_.emplace_back();
    return true;
  }
  bool Close() {
    Json done = std::move(open_.back());
    // Both stacks must shrink before Put, which then finds the parent on top, or nothing when this
    // was the root.
    open_.pop_back();
    keys_.pop_back();
    return Put(std::move(done));
  }
  // Members are appended without a search, so a name that comes twice stays twice, and lookups
  // find the first.
  bool Put(Json value) {
    if (open_.empty()) root = std::move(value);
    else if (open_.back().IsArray()) open_.back().Add(std::move(value));
    else const_cast<Json::Object&>(open_.back().Members()).emplace_back(keys_.back(), std::move(value));
    return true;
  }

  std::vector<Json> open_;
  std::vector<std::string> keys_;
};

template <class Writer>
void Write(const Json& value, Writer& writer, bool omit_nulls) {
  if (value.IsNull()) {
    writer.Null();
  } else if (value.IsString()) {
    const std::string text = value.String();
    writer.String(text.data(), static_cast<rapidjson::SizeType>(text.size()));
  } else if (value.IsArray()) {
    writer.StartArray();
    for (const Json& item : value.Items()) Write(item, writer, omit_nulls);
    writer.EndArray();
  } else if (value.IsObject()) {
    writer.StartObject();
    for (const auto& [name, member] : value.Members()) {
      // Only members can go: dropping a null from a list would shift the items after it.
      if (omit_nulls && member.IsNull()) continue;
      writer.Key(name.data(), static_cast<rapidjson::SizeType>(name.size()));
      Write(member, writer, omit_nulls);
    }
    writer.EndObject();
  } else if (!value.IsNumber()) {
    writer.Bool(value.Bool());
  } else if (value == Json(value.Int())) {
    // Equality also compares the stored type, so only integers get here. A double of 3.0 goes on
    // to Double and is written as 3.0.
    writer.Int64(value.Int());
  } else if (std::isfinite(value.Double())) {
    writer.Double(value.Double());
  } else {
    writer.Null();
  }
}

// The whole text must be the number: "12" gives 12, while "12x", " 12", an empty text and one out
// of T's range give none.
template <class T>
std::optional<T> Number(const std::string& text) {
  T number{};
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
  return number;
}

// Without letter case and the spaces around it.
std::string Plain(std::string text) {
  text.erase(0, text.find_first_not_of(" \t\r\n"));
  text.erase(text.find_last_not_of(" \t\r\n") + 1);
  for (char& letter : text)
    if (letter >= 'A' && letter <= 'Z') letter += 'a' - 'A';
  return text;
}

std::optional<int64_t> Whole(double number) {
  // Casting a double beyond int64_t is undefined, so the limit lies just below 2^63. The negated
  // test also turns away NaN. Fractions are cut towards zero: -2.9 gives -2.
  if (!(std::abs(number) < 9.2e18)) return std::nullopt;
  return static_cast<int64_t>(number);
}

}  // namespace

Json::Json() = default;
Json::Json(bool value) : value_(value) {}
Json::Json(Integer integer) : value_(integer.value) {}
Json::Json(double value) : value_(value) {}
Json::Json(std::string value) : value_(std::move(value)) {}
Json::Json(std::string_view value) : value_(std::string(value)) {}
// Without this overload a literal would become a boolean, as a pointer converts to bool before it
// converts to a string class. The pointer must not be null.
Json::Json(const char* value) : value_(std::string(value)) {}
Json::Json(Array items) : value_(std::move(items)) {}
Json::Json(Object members) : value_(std::move(members)) {}
Json::Json(const Json&) = default;
Json::Json(Json&&) noexcept = default;
Json& Json::operator=(const Json&) = default;
Json& Json::operator=(Json&&) noexcept = default;
Json::~Json() = default;
bool Json::operator==(const Json& other) const { return value_ == other.value_; }

Json Json::Parse(std::string_view text) {
  Builder builder;
  rapidjson::Reader reader;
  rapidjson::MemoryStream stream(text.data(), text.size());
  // The iterative parser doesn't recurse, so deep input can't use up the call stack, and text that
  // isn't valid UTF-8 is refused. When Builder returns false, as at the 513th open level, the
  // parse ends with an error too.
  constexpr unsigned kFlags =
      rapidjson::kParseIterativeFlag | rapidjson::kParseValidateEncodingFlag | rapidjson::kParseFullPrecisionFlag;
  if (const auto result = reader.Parse<kFlags>(stream, builder); !result)
    throw JsonError(std::string(rapidjson::GetParseError_En(result.Code())) + " At byte " +
                    std::to_string(result.Offset()));
  return std::move(builder.root);
}

std::string Json::Text(bool omit_nulls) const {
  rapidjson::StringBuffer buffer;
  rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
  Write(*this, writer, omit_nulls);
  return {buffer.GetString(), buffer.GetSize()};
}

bool Json::Bool(bool otherwise) const {
  if (const auto* value = std::get_if<bool>(&value_)) return *value;
  if (const auto* text = std::get_if<std::string>(&value_)) {
    const std::string word = Plain(*text);
    if (word == "true") return true;
    if (word == "false") return false;
  }
  return Int(otherwise) != 0;
}

int64_t Json::Int(int64_t otherwise) const {
  if (const auto* value = std::get_if<int64_t>(&value_)) return *value;
  if (const auto* value = std::get_if<double>(&value_)) return Whole(*value).value_or(otherwise);
  if (const auto* value = std::get_if<bool>(&value_)) return *value;
  if (const auto* text = std::get_if<std::string>(&value_)) return Number<int64_t>(*text).value_or(otherwise);
  return otherwise;
}

double Json::Double(double otherwise) const {
  if (const auto* value = std::get_if<double>(&value_)) return *value;
  if (const auto* value = std::get_if<int64_t>(&value_)) return static_cast<double>(*value);
  if (const auto* text = std::get_if<std::string>(&value_)) return Number<double>(*text).value_or(otherwise);
  return otherwise;
}

std::string Json::String(std::string otherwise) const {
  if (const auto* text = std::get_if<std::string>(&value_)) return *text;
  return IsNull() || IsArray() || IsObject() ? std::move(otherwise) : Text();
}

const Json::Array& Json::Items() const {
  static const Array kEmpty;
  const auto* items = std::get_if<Array>(&value_);
  return items ? *items : kEmpty;
}

const Json::Object& Json::Members() const {
  static const Object kEmpty;
  const auto* members = std::get_if<Object>(&value_);
  return members ? *members : kEmpty;
}

const Json& Json::operator[](std::string_view member) const {
  for (const auto& [name, value] : Members())
    if (name == member) return value;
  return kNull;
}

const Json& Json::operator[](size_t index) const { return index < Items().size() ? Items()[index] : kNull; }

// For "items[0].url" the steps are "items", "0]" and "url", and the second loses its bracket. A
// miss leaves value at kNull, which has no members, so the remaining steps stay null. An empty
// path gives the value itself.
const Json& Json::Path(std::string_view path) const {
  const Json* value = this;
  while (!path.empty()) {
    std::string_view step = path.substr(0, path.find_first_of(".["));  // "items[0]" is "items.0"
    path.remove_prefix(std::min(path.size(), step.size() + 1));
    if (step.ends_with(']')) step.remove_suffix(1);
    if (value->IsArray()) {
      const auto index = Number<size_t>(std::string(step));
      value = index ? &(*value)[*index] : &kNull;
    } else {
      value = &(*value)[step];
    }
  }
  return *value;
}

Json& Json::Set(std::string_view member, Json value) {
  // Not only null: a former number, text or list is lost here as well.
  if (!IsObject()) value_ = Object{};
  auto& members = std::get<Object>(value_);
  for (auto& [name, present] : members) {
    if (name != member) continue;
    present = std::move(value);
    return *this;
  }
  members.emplace_back(member, std::move(value));
  return *this;
}

Json& Json::Add(Json item) {
  if (!IsArray()) value_ = Array{};
  std::get<Array>(value_).push_back(std::move(item));
  return *this;
}

// Erases every member of that name, as parsed text may hold it more than once; Set changes just
// the first.
void Json::Remove(std::string_view member) {
  if (IsObject()) std::erase_if(std::get<Object>(value_), [&](const auto& entry) { return entry.first == member; });
}

namespace json_detail {

void Mismatch(const Json& found, const char* wanted) {
  throw JsonError(std::string("expected ") + wanted + ", found " + found.Text().substr(0, 40));
}

// Each level puts its name in front, so nested vital fields end up as a path, such as "file: url:
// expected a text, found [1]".
void Rethrow(const JsonError& error, const std::string& where) { throw JsonError(where + ": " + error.what()); }

void Report(const JsonError& error, const std::string& where) {
  static std::mutex reading;
  static std::set<std::string> reported;
  {
    const std::lock_guard hold(reading);
    if (!reported.insert(where).second) return;  // a long list may be wrong throughout
  }
  // Runs after the lock is released, so a slow report holds up no other thread, and one that comes
  // back to Report can't deadlock.
  ReportError(std::make_exception_ptr(JsonError(where + ": " + error.what())));
}

// The map's reader calls this outside the guard around its items, so one bad key refuses the whole
// map, not just its entry.
int64_t NumberKey(const std::string& key) {
  if (const auto number = Number<int64_t>(key)) return *number;
  throw JsonError("expected a number as key, found " + key);
}

// Two different defaults show whether the value was readable: an empty list answers false, then
// true, so it is refused, while "true" answers the same twice. The readers of int64_t and double
// test 0 against 1 in the same way.
void Read(const Json& from, bool& to) {
  if (from.Bool(false) != from.Bool(true)) Mismatch(from, "true or false");
  to = from.Bool();
}
void Read(const Json& from, int64_t& to) {
  if (from.Int(0) != from.Int(1)) Mismatch(from, "a whole number");
  to = from.Int();
}
void Read(const Json& from, double& to) {
  if (from.Double(0) != from.Double(1)) Mismatch(from, "a number");
  to = from.Double();
}
void Read(const Json& from, std::string& to) {
  if (from.IsArray() || from.IsObject()) Mismatch(from, "a text");
  to = from.String();
}

}  // namespace json_detail

// A missing member counts as inside, so Visit keeps the default. An unreadable one falls back on
// least and passes too, which leaves the complaint to Visit. With bounds 0 and 10, 10 is read but
// 11 is outside: Mismatch throws, Try reports it and returns false, and the result is true.
bool JsonFields::IsOutside(const char* name, double least, double most) const {
  const Json& member = (*from_)[name];
  const bool inside = member.IsNull() || (member.Double(least) >= least && member.Double(least) <= most);
  return !inside && !json_detail::Try(name, [&] { json_detail::Mismatch(member, "a number that can be true"); });
}

}  // namespace platform
