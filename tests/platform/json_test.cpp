#include "platform/data/json.h"

#include <gtest/gtest.h>

#include "platform/run/life.h"

using namespace platform;

namespace {

enum class Colour { Red = 1, Blue = 2 };

struct Inner {
  int count = 7;
  std::optional<std::string> name;
  void Json(JsonFields& f) { f.Within("count", count, 0, 100)("name", name); }
};

struct Outer {
  bool on = true;
  Colour colour = Colour::Red;
  std::vector<Inner> inner;
  std::map<int, double> by_number;
  std::string text = "default";
  int sum = 0;
  void Json(JsonFields& f) { f("on", on)("colour", colour)("inner", inner)("by_number", by_number)("text", text); }
  void AfterJson() {
    for (const Inner& one : inner) sum += one.count;
  }
};

struct Note {
  int time = 0;
  void Json(JsonFields& f) { f.Vital("time", time); }
};
struct Chart {
  std::vector<Note> notes;
  void Json(JsonFields& f) { f.Vital("notes", notes); }
};
struct Song {
  std::optional<Chart> easy;
  std::vector<Note> notes;
  void Json(JsonFields& f) { f("easy", easy)("notes", notes); }
};

TEST(Json, RecordsKeepDefaultsUnknownEnumsAndAbsence) {
  const auto record = ParseJson<Outer>(
      R"({"on":0,"colour":42,"more":[1],"inner":[{"name":""},{"count":"3"},{"count":101}],"by_number":{"-2":1.5},"text":null})");
  EXPECT_FALSE(record.on);
  EXPECT_EQ(static_cast<int>(record.colour), 42);
  EXPECT_EQ(record.inner.at(0).name, "");
  EXPECT_EQ(record.inner.at(1).name, std::nullopt);
  EXPECT_EQ(record.sum, 17);
  EXPECT_EQ(record.by_number.at(-2), 1.5);
  EXPECT_EQ(record.text, "default");
  EXPECT_EQ(ToJson(record), R"({"on":false,"colour":42,"inner":[{"count":7,"name":""},{"count":3,"name":null},)"
                            R"({"count":7,"name":null}],)"
                            R"("by_number":{"-2":1.5},"text":"default"})");
  EXPECT_EQ(ToJson(record.inner.at(1), true), R"({"count":3})");
}

TEST(Json, DamagedTextIsAnErrorThatSaysWhere) {
  for (const char* text : {"", "{", "[1,]", "{\"a\":1}}", "\"\xff\"", "nul"})
    EXPECT_THROW(Json::Parse(text), JsonError) << text;
  EXPECT_THROW(Json::Parse(std::string(100000, '[')), JsonError);
  try {
    ParseJson<Chart>(R"({"notes":[{"time":1},{"time":"x"}]})");
    FAIL();
  } catch (const JsonError& error) {
    EXPECT_STREQ(error.what(), "notes: time: expected a whole number, found \"x\"");
  }
}

TEST(Json, OnlyAVitalFieldThatCannotBeReadRefusesItsRecord) {
  std::string reported;
  SetErrorSink([&](std::exception_ptr error) {
    try {
      std::rethrow_exception(error);
    } catch (const JsonError& known) {
      reported += known.what() + std::string("\n");
    }
  });
  const auto outer = ParseJson<Outer>(R"({"text":[],"colour":"x","inner":[{"count":{}}],"by_number":{"x":1}})");
  EXPECT_EQ(outer.text, "default");
  EXPECT_EQ(outer.colour, Colour::Red);
  EXPECT_EQ(outer.inner.at(0).count, 7);
  EXPECT_EQ(reported,
            "colour: expected a whole number, found \"x\"\ncount: expected a whole number, found {}\n"
            "by_number: expected a number as key, found x\ntext: expected a text, found []\n");
  const auto song = ParseJson<Song>(R"({"easy":{"notes":[{"time":{}}]},"notes":[{"time":[]},{"time":5}]})");
  EXPECT_FALSE(song.easy);
  ASSERT_EQ(song.notes.size(), 1u);
  EXPECT_EQ(song.notes[0].time, 5);
  SetErrorSink(nullptr);
}

TEST(Json, PathsAndOrder) {
  Json value = Json::Parse(R"({"z":{"list":[{"a":1},{"a":2}]},"b":1e3})");
  EXPECT_EQ(value.Path("z.list.1.a").Int(), 2);
  EXPECT_TRUE(value.Path("z.list.7.a.b").IsNull());
  value.Set("z", 1).Set("new", Json::Array{1, "x", 0.5});
  EXPECT_EQ(value.Text(), R"({"z":1,"b":1000.0,"new":[1,"x",0.5]})");
}

}  // namespace
