/*
 * Tests the file functions and the stored preferences on a real disk. The fixture gives each of
 * its tests a directory under a private name and deletes it afterwards, so they can't disturb each
 * other. Two tests fork: one to get the number of a process that has ended, the other to kill a
 * writer at its work.
 */
#include "platform/data/files.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <random>

#include "platform/data/preferences.h"

using namespace platform;

namespace {

// A directory of its own for each test.
class Files : public testing::Test {
 protected:
  Files() { MakeDirectory(directory); }
  ~Files() override { DeleteDirectory(directory); }
  const std::string directory = PrivateName(testing::TempDir() + "files");
};

TEST_F(Files, WholeFilesAndTrees) {
  const std::string file = directory + "/a/b/one";
  // The directories a and b don't exist yet; writing makes them.
  WriteFile(file, std::string("x\0y", 3));
  WriteFile(file, "second");
  AppendFile(file, "!");
  EXPECT_EQ(ReadFile(file), "second!");
  EXPECT_EQ(ListFiles(directory + "/a/b"), std::vector{file});  // nothing is left beside it
  // With true the listing goes into subdirectories; without it, directories are left out, so the
  // next one is empty.
  EXPECT_EQ(ListFiles(directory, true), std::vector{file});
  EXPECT_TRUE(ListFiles(directory).empty());
  EXPECT_TRUE(ListFiles(directory + "/missing").empty());

  CopyFile(file, directory + "/two");
  // Copying refuses to replace a file, while WriteFile above replaced one.
  EXPECT_THROW(CopyFile(file, directory + "/two"), FileError);
  EXPECT_THROW(ReadFile(directory + "/missing"), FileError);
  EXPECT_THROW(ReadFile(directory), FileError);
  EXPECT_THROW(WriteFile(directory + "/a", "a directory stands there"), FileError);
  EXPECT_EQ(ListFiles(directory), std::vector{directory + "/two"});

  ASSERT_EQ(::symlink((directory + "/a").c_str(), (directory + "/link").c_str()), 0);
  // Only the link may go, not the tree it points to.
  DeleteDirectory(directory + "/link");
  EXPECT_TRUE(FileExists(file));
  DeleteDirectory(directory + "/a");
  EXPECT_FALSE(FileExists(file));
}

TEST_F(Files, ReadingCountsAsAnAccess) {
  const std::string file = directory + "/one";
  WriteFile(file, "x");
  // In milliseconds since 1970, a time in 2020, so a read now has to give a later one.
  StampAccess(file, 1'600'000'000'123);
  EXPECT_EQ(LastAccess(file), 1'600'000'000'123);
  ReadFile(file);
  EXPECT_GT(LastAccess(file), 1'600'000'000'123);
}

TEST_F(Files, OfKilledRunsAreCleared) {
  const pid_t killed = ::fork();
  // The child leaves by _exit, or it would go on to run the tests a second time.
  if (killed == 0) ::_exit(0);
  ::waitpid(killed, nullptr, 0);
  const std::string whole = directory + "/one", growing = PrivateName(whole);
  // A private name carries the number of its process. This one names the child that has ended, so
  // the file may go; growing was named by the running process and has to stay.
  const std::string abandoned = whole + ".new-" + std::to_string(killed) + "-1";
  for (const std::string& file : {whole, abandoned, growing}) WriteFile(file, "x");
  DeleteAbandoned(directory);
  EXPECT_EQ(ListFiles(directory), (std::vector{whole, growing}));
}

TEST(SafeNames, AreNoPaths) {
  for (const char* name : {"song.mp3", "夜の歌", "...", ".hidden", "a b"}) EXPECT_TRUE(SafeName(name)) << name;
  // Strings rather than literals, as one name has a zero byte inside. Three dots are an ordinary
  // name, and 300 bytes are more than the usual limit of 255.
  for (const std::string& name :
       {std::string(), std::string("."), std::string(".."), std::string("../x"), std::string("/etc"),
        std::string("a\\b"), std::string("a\0b", 3), std::string(300, 'a')})
    EXPECT_FALSE(SafeName(name)) << name;
}

TEST_F(Files, PreferencesKeepTypesAndWaitForTheFlush) {
  const std::string file = directory + "/preferences";
  Preferences first(file);
  first.SetInt("int", -3);
  first.SetFloat("float", 2);
  first.SetFloat("a key", 0.1f);
  first.SetText("text", "\xFF \"\n");
  first.SetText("empty", "");
  first.Flush();
  // Set after the flush, so first sees 4 while second still reads -3 from the file.
  first.SetInt("int", 4);
  EXPECT_EQ(first.GetInt("int"), 4);

  Preferences second(file);
  EXPECT_EQ(second.GetInt("int"), -3);
  // A value of another type counts as absent and gives the default.
  EXPECT_EQ(second.GetInt("float", 7), 7);
  EXPECT_EQ(second.GetFloat("float"), 2);
  EXPECT_EQ(second.GetFloat("a key"), 0.1f);
  EXPECT_EQ(second.GetText("text"), "\xFF \"\n");
  EXPECT_TRUE(second.Has("empty"));
  second.DeleteAll();
  EXPECT_FALSE(second.Has("int"));
  EXPECT_TRUE(Preferences(file).Has("int"));
  second.Flush();
  EXPECT_FALSE(Preferences(file).Has("int"));
}

TEST_F(Files, DamagedPreferencesAreReadFromTheirCopy) {
  const std::string file = directory + "/preferences";
  Preferences first(file);
  first.SetText("account", "a1");
  first.Flush();
  const std::string whole = ReadFile(file);
  // Empty, cut short and with a changed first byte: each time the value has to come from the copy
  // that the flush left beside the file.
  for (const std::string& damaged : {std::string(), whole.substr(0, whole.size() - 3), "\xFF" + whole.substr(1)}) {
    WriteFile(file, damaged);
    EXPECT_EQ(Preferences(file).GetText("account"), "a1") << damaged;
  }
  DeleteFile(file + ".copy");
  WriteFile(file, "t account a2\n");  // an older version wrote no digest
  EXPECT_EQ(Preferences(file).GetText("account"), "a2");
}

TEST_F(Files, PreferencesSurviveAKilledWriter) {
  const std::string file = directory + "/preferences";
  std::mt19937 random(1);
  int32_t seen = 0;
  for (int round = 0; round < 20; ++round) {
    // The child sends a byte after each flush. The parent closes its own writing end, so its read
    // returns 0 instead of hanging if the child dies early.
    int written[2];
    ASSERT_EQ(::pipe(written), 0);
    const pid_t writer = ::fork();
    ASSERT_GE(writer, 0);
    if (writer == 0) {
      Preferences preferences(file);
      // Has no end of its own: the loop runs until the kill, or until the write fails.
      for (int32_t i = preferences.GetInt("last");;) {
        preferences.SetInt("last", ++i);
        // The length follows from the number, 50,001 for 1, so a file mixed from two flushes would
        // show.
        preferences.SetText("padding", std::string(static_cast<size_t>(50'000 + i % 1000), 'x'));
        preferences.Flush();
        if (::write(written[1], "!", 1) < 1) ::_exit(1);
      }
    }
    ::close(written[1]);
    char once;
    // Waits for one finished flush, so the number has to grow in each round; the kill then falls
    // at some point within the next 20 milliseconds.
    ASSERT_EQ(::read(written[0], &once, 1), 1);
    ::usleep(static_cast<useconds_t>(random() % 20'000));
    ::kill(writer, SIGKILL);
    ::waitpid(writer, nullptr, 0);
    ::close(written[0]);
    const Preferences after(file);
    const int32_t last = after.GetInt("last");
    EXPECT_GT(last, seen);
    EXPECT_EQ(after.GetText("padding").size(), static_cast<size_t>(50'000 + last % 1000));
    seen = last;
  }
}

}  // namespace
