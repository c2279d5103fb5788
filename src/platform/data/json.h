#pragma once
// JSON values, and records that name their fields once for reading and writing:
//
//   struct RemoteFile {
//     std::string url, md5;
//     void Json(JsonFields& f) { f("url", url)("md5", md5); }
//   };
//   auto file = ParseJson<RemoteFile>(text);   // throws JsonError when malformed
//   std::string text = ToJson(file);
//
// A field that can't be read reads as missing, and is reported. A record can name what it can't live without:
// f.Vital("url", url) refuses the record instead. A refused record is left out of its list, map or optional field. What
// is counted out or waited for has bounds, and others can't be read: f.Within("star", star, 0, 10).

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <utility>
#include <variant>
#include <vector>

namespace platform {

struct JsonError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// Any JSON value. Objects keep the order of their members.
class Json {
 public:
  using Array = std::vector<Json>;
  using Object = std::vector<std::pair<std::string, Json>>;

  Json();  // null
  Json(bool value);
  template <class T>
    requires(std::is_integral_v<T> && !std::is_same_v<T, bool>)
  Json(T value) : Json(Integer{static_cast<int64_t>(value)}) {}
  Json(double value);
  Json(std::string value);
  Json(std::string_view value);
  Json(const char* value);
  Json(Array items);
  Json(Object members);
  Json(const Json&);  // all in one file: most files copy values, and none should compile how
  Json(Json&&) noexcept;
  Json& operator=(const Json&);
  Json& operator=(Json&&) noexcept;
  ~Json();

  static Json Parse(std::string_view text);         // throws JsonError; any depth is safe
  std::string Text(bool omit_nulls = false) const;  // compact, members in their order

  bool IsNull() const { return value_.index() == 0; }
  bool IsNumber() const { return Is<int64_t>() || Is<double>(); }
  bool IsString() const { return Is<std::string>(); }
  bool IsArray() const { return Is<Array>(); }
  bool IsObject() const { return Is<Object>(); }

  // Lenient readers: numbers, booleans and numeric texts turn into each other; what doesn't fit gives the default.
  bool Bool(bool otherwise = false) const;
  int64_t Int(int64_t otherwise = 0) const;
  double Double(double otherwise = 0) const;
  std::string String(std::string otherwise = "") const;

  const Array& Items() const;                             // empty for anything but an array
  const Object& Members() const;                          // empty for anything but an object
  const Json& operator[](std::string_view member) const;  // null when absent
  const Json& operator[](const char* member) const { return (*this)[std::string_view(member)]; }
  const Json& operator[](size_t index) const;
  const Json& Path(std::string_view path) const;  // "data.items.0.url"; null when absent

  Json& Set(std::string_view member, Json value);  // makes an object of null; replaces a member in place
  Json& Add(Json item);                            // makes an array of null
  void Remove(std::string_view member);
  bool operator==(const Json&) const;

 private:
  struct Integer {
    int64_t value;
  };
  explicit Json(Integer value);
  template <class T>
  bool Is() const {
    return std::holds_alternative<T>(value_);
  }
  std::variant<std::monostate, bool, int64_t, double, std::string, Array, Object> value_;
};

class JsonFields;

namespace json_detail {
void Report(const JsonError& error, const std::string& where);  // once for each place
[[noreturn]] void Rethrow(const JsonError& error, const std::string& where);

// For what its surroundings can do without.
template <class Action>
bool Try(const char* where, Action read) {
  try {
    return read(), true;
  } catch (const JsonError& error) {
    return Report(error, where), false;
  }
}
}  // namespace json_detail

template <class T>
concept JsonRecord = requires(T& record, JsonFields& fields) { record.Json(fields); };

// Visits the named fields of a record, in one of two directions. A missing or null member keeps the field's default;
// std::optional tells absence. Enumerations are numbers, and unknown ones are kept.
class JsonFields {
 public:
  explicit JsonFields(const Json& from) : from_(&from) {}
  explicit JsonFields(Json& to) : to_(&to) {}
  bool Reading() const { return from_ != nullptr; }

  template <class T>
  JsonFields& operator()(const char* name, T& field) {
    return Visit(name, field, false);
  }
  template <class T>
  JsonFields& Vital(const char* name, T& field) {
    return Visit(name, field, true);
  }  // of a list, every item

  template <class T>
  JsonFields& Within(const char* name, T& field, double least, double most) {
    return Reading() && IsOutside(name, least, most) ? *this : Visit(name, field, false);
  }

  // A field with a form of its own on the wire.
  template <class T, class Read, class Write>
  void As(const char* name, T& field, Read read, Write write) {
    if (!Reading()) to_->Set(name, write(field));
    else if (const Json& member = (*from_)[name]; !member.IsNull())
      json_detail::Try(name, [&] { field = read(member); });
  }

 private:
  template <class T>
  JsonFields& Visit(const char* name, T& field, bool vital);
  bool IsOutside(const char* name, double least, double most) const;  // and reports it
  const Json* from_ = nullptr;
  Json* to_ = nullptr;
};

namespace json_detail {
// Thrown types are named so that an error says what was found where.
[[noreturn]] void Mismatch(const Json& found, const char* wanted);
int64_t NumberKey(const std::string& key);
void Read(const Json& from, bool& to);
void Read(const Json& from, int64_t& to);
void Read(const Json& from, double& to);
void Read(const Json& from, std::string& to);
inline void Read(const Json& from, Json& to) { to = from; }

template <class T>
struct IsVector : std::false_type {};
template <class T>
struct IsVector<std::vector<T>> : std::true_type {};
template <class T>
struct IsMap : std::false_type {};
template <class K, class V>
struct IsMap<std::map<K, V>> : std::true_type {};
template <class K, class V>
struct IsMap<std::unordered_map<K, V>> : std::true_type {};
template <class T>
struct IsOptional : std::false_type {};
template <class T>
struct IsOptional<std::optional<T>> : std::true_type {};
template <class T>
struct IsShared : std::false_type {};
template <class T>
struct IsShared<std::shared_ptr<T>> : std::true_type {};
}  // namespace json_detail

template <class T>
void ReadJson(const Json& from, T& to, bool strictly = false);

// False for a record that is left out.
template <class T>
bool ReadItem(const char* where, const Json& from, T& to, bool strictly) {
  if (from.IsNull()) return true;
  if (!JsonRecord<T> || strictly) return ReadJson(from, to, strictly), true;
  return json_detail::Try(where, [&] { ReadJson(from, to); });
}

// Strictly: every record of a list must be readable.
template <class T>
void ReadJson(const Json& from, T& to, bool strictly) {
  using namespace json_detail;
  if constexpr (requires { Read(from, to); } &&
                (std::is_same_v<T, bool> || std::is_same_v<T, int64_t> || std::is_same_v<T, double> ||
                 std::is_same_v<T, std::string> || std::is_same_v<T, Json>)) {
    Read(from, to);
  } else if constexpr (std::is_enum_v<T> || std::is_integral_v<T>) {
    static_assert(requires { T{0}; }, "others may send any number: write enum X : int { ... }");
    int64_t number = 0;
    Read(from, number);
    to = static_cast<T>(number);
    if (static_cast<int64_t>(to) != number) Mismatch(from, "a smaller number");
  } else if constexpr (std::is_floating_point_v<T>) {
    double number = 0;
    Read(from, number);
    to = static_cast<T>(number);
  } else if constexpr (IsOptional<T>::value) {
    if (from.IsNull()) to.reset();
    else ReadJson(from, to.emplace(), strictly);
  } else if constexpr (IsShared<T>::value) {  // an optional record within one of its own kind
    to = from.IsNull() ? nullptr : std::make_shared<typename T::element_type>();
    if (to) ReadJson(from, *to, strictly);
  } else if constexpr (IsVector<T>::value) {
    if (!from.IsArray()) Mismatch(from, "a list");
    to.clear();
    to.reserve(from.Items().size());
    for (const Json& item : from.Items()) {
      typename T::value_type value{};
      if (ReadItem("an item of a list", item, value, strictly)) to.push_back(std::move(value));
    }
  } else if constexpr (IsMap<T>::value) {
    if (!from.IsObject()) Mismatch(from, "an object");
    to.clear();
    for (const auto& [name, item] : from.Members()) {
      typename T::mapped_type value{};
      if (!ReadItem(name.c_str(), item, value, strictly)) continue;
      if constexpr (std::is_same_v<typename T::key_type, std::string>) to[name] = std::move(value);
      else to[static_cast<typename T::key_type>(NumberKey(name))] = std::move(value);
    }
  } else {
    static_assert(JsonRecord<T>, "give the record a member: void Json(JsonFields&)");
    if (!from.IsObject()) Mismatch(from, "an object");
    JsonFields fields(from);
    to.Json(fields);
    if constexpr (requires { to.AfterJson(); }) to.AfterJson();  // a step after reading
  }
}

template <class T>
Json WriteJson(const T& from) {
  using namespace json_detail;
  if constexpr (std::is_same_v<T, Json> || std::is_same_v<T, std::string>) {
    return Json(from);
  } else if constexpr (std::is_enum_v<T>) {
    return Json(static_cast<int64_t>(from));
  } else if constexpr (std::is_floating_point_v<T>) {
    return Json(static_cast<double>(from));
  } else if constexpr (std::is_arithmetic_v<T>) {
    return Json(from);
  } else if constexpr (IsOptional<T>::value || IsShared<T>::value) {
    return from ? WriteJson(*from) : Json();
  } else if constexpr (IsVector<T>::value) {
    Json::Array items;
    for (const auto& item : from) items.push_back(WriteJson<typename T::value_type>(item));
    return Json(std::move(items));
  } else if constexpr (IsMap<T>::value) {
    Json::Object members;
    for (const auto& [key, item] : from) {
      if constexpr (std::is_same_v<typename T::key_type, std::string>) members.emplace_back(key, WriteJson(item));
      else members.emplace_back(std::to_string(static_cast<int64_t>(key)), WriteJson(item));
    }
    return Json(std::move(members));
  } else {
    static_assert(JsonRecord<T>, "give the record a member: void Json(JsonFields&)");
    Json to{Json::Object{}};
    JsonFields fields(to);
    const_cast<T&>(from).Json(fields);  // the visitor reads the fields when it writes
    return to;
  }
}

template <class T>
JsonFields& JsonFields::Visit(const char* name, T& field, bool vital) {
  if (!Reading()) {
    to_->Set(name, WriteJson(field));
    return *this;
  }
  const Json& member = (*from_)[name];
  if (member.IsNull()) return *this;
  T read = field;  // a half-read one would be neither
  try {
    ReadJson(member, read, vital);
    field = std::move(read);
  } catch (const JsonError& error) {
    vital ? json_detail::Rethrow(error, name) : json_detail::Report(error, name);
  }
  return *this;
}

template <class T>
T FromJson(const Json& value) {
  T record{};
  ReadJson(value, record);
  return record;
}
template <class T>
T ParseJson(std::string_view text) {
  return FromJson<T>(Json::Parse(text));
}
template <class T>
std::string ToJson(const T& record, bool omit_nulls = false) {
  return WriteJson(record).Text(omit_nulls);
}

}  // namespace platform
