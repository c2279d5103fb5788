#include "platform/data/json.h"

#include <gtest/gtest.h>

using namespace platform;

namespace {

enum class Colour { Red = 1, Blue = 2 };

struct Inner {
  int count = 7;
  std::optional<std::string> name;
  void Json(JsonFields& f) { f("count", count); f("name", name); }
};

struct Outer {
  bool on = true;
  Colour colour = Colour::Red;
  std::vector<Inner> inner;
  std::map<int, double> by_number;
  std::string text = "default";
  int sum = 0;
  void Json(JsonFields& f) {
    f("on", on); f("colour", colour); f("inner", inner); f("by_number", by_number); f("text", text);
  }
  void AfterJson() { for (const Inner& one : inner) sum += one.count; }
};

TEST(Json, RecordsKeepDefaultsUnknownEnumsAndAbsence) {
  const auto record = ParseJson<Outer>(
      R"({"on":0,"colour":42,"more":[1],"inner":[{"name":""},{"count":"3"}],"by_number":{"-2":1.5},"text":null})");
  EXPECT_FALSE(record.on);
  EXPECT_EQ(static_cast<int>(record.colour), 42);
  EXPECT_EQ(record.inner.at(0).name, "");
  EXPECT_EQ(record.inner.at(1).name, std::nullopt);
  EXPECT_EQ(record.sum, 10);
  EXPECT_EQ(record.by_number.at(-2), 1.5);
  EXPECT_EQ(record.text, "default");
  EXPECT_EQ(ToJson(record),
            R"({"on":false,"colour":42,"inner":[{"count":7,"name":""},{"count":3,"name":null}],)"
            R"("by_number":{"-2":1.5},"text":"default"})");
  EXPECT_EQ(ToJson(record.inner.at(1), true), R"({"count":3})");
}

TEST(Json, DamagedTextIsAnErrorThatSaysWhere) {
  for (const char* text : {"", "{", "[1,]", "{\"a\":1}}", "\"\xff\"", "nul"}) EXPECT_THROW(Json::Parse(text), JsonError) << text;
  EXPECT_THROW(Json::Parse(std::string(100000, '[')), JsonError);
  try {
    ParseJson<Outer>(R"({"inner":[{"count":"x"}]})");
    FAIL();
  } catch (const JsonError& error) {
    EXPECT_STREQ(error.what(), "inner: count: expected a whole number, found \"x\"");
  }
}

TEST(Json, PathsAndOrder) {
  Json value = Json::Parse(R"({"z":{"list":[{"a":1},{"a":2}]},"b":1e3})");
  EXPECT_EQ(value.Path("z.list.1.a").Int(), 2);
  EXPECT_TRUE(value.Path("z.list.7.a.b").IsNull());
  value.Set("z", 1).Set("new", Json::Array{1, "x", 0.5});
  EXPECT_EQ(value.Text(), R"({"z":1,"b":1000.0,"new":[1,"x",0.5]})");
}

}  // namespace
