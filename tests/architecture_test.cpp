// Holds the folders to the order in which docs/architecture.md tells them.

#include <gtest/gtest.h>

#include <algorithm>
#include <regex>

#include "platform/data/files.h"
#include "platform/tree/layout.h"

namespace platform {
namespace {

std::vector<std::string> Matches(const std::string& text, const char* pattern) {
  const std::regex regex(pattern);
  std::vector<std::string> found;
  for (std::sregex_iterator match(text.begin(), text.end(), regex), end; match != end; ++match)
    found.push_back((*match)[1]);
  return found;
}

// The names of all objects of a layout, with those of the layouts that it uses.
std::string NamesIn(const std::string& layout) {
  const std::string text = ReadFile(PackageDirectory() + "/assets/layouts/" + layout + ".txt");
  std::string names = " ";
  for (const std::string& name : Matches(text, "\\n *[a-z]+ ([A-Za-z]\\w*)(?=[ \\n])")) names += name + " ";
  for (const std::string& used : Matches(text, "\\n *use (\\w+)"))
    if (FileExists(PackageDirectory() + "/assets/layouts/" + used + ".txt")) names += NamesIn(used);
  return names;
}

// ui() makes what a layout lacks, so that a screen works before it is drawn. Once it is drawn, a name that differs is a slip.
TEST(Architecture, ViewsNameWhatTheirLayoutsHave) {
  int compared = 0;
  for (const std::string& file : ListFiles(PackageDirectory() + "/src", true)) {
    std::string view;
    for (const std::string& found : Matches(ReadFile(file), "((?:class|struct) \\w+[^;{]*\\{|\\bui\\(\"\\w+\"\\))")) {
      if (!found.starts_with("ui(")) view = Matches(found, "(?:class|struct) (\\w+)").at(0);
      else if (FileExists(PackageDirectory() + "/assets/layouts/" + view + ".txt")) {
        const std::string name = found.substr(4, found.size() - 6);
        EXPECT_NE(NamesIn(view).find(" " + name + " "), std::string::npos) << view << ".txt has no " << name;
        ++compared;
      }
    }
  }
  EXPECT_GT(compared, 50);
}

// Some show so seldom that nobody would miss them.
TEST(Architecture, LayoutsCanAllBeMade) {
  for (const char* folder : {"/assets/layouts", "/assets/bundles/stage", "/assets/bundles/parts"})
    for (const std::string& file : ListFiles(PackageDirectory() + folder)) {
      const std::string name = file.substr(file.rfind('/') + 1, file.rfind('.') - file.rfind('/') - 1);
      if (name == "style" || name.ends_with("moves") || !file.ends_with(".txt")) continue;
      EXPECT_NO_THROW(Layout::Find(name)->Make({}).Destroy()) << name;
    }
}

// With two unnumbered places no value finds its own.
TEST(Architecture, TextsNumberTheirValues) {
  for (const std::string& file : ListFiles(PackageDirectory() + "/assets/texts", true))
    EXPECT_EQ(Matches(ReadFile(file), "(_\\$\\$_[^\"]*_\\$\\$_)"), std::vector<std::string>()) << file;
}

TEST(Architecture, FoldersIncludeOnlyLowerOnes) {
  const std::string root = PackageDirectory();
  std::vector<std::string> lower;
  for (const std::string& folder : Matches(ReadFile(root + "/docs/architecture.md"), "`(src/[a-z]+|devserver)/`")) {
    lower.push_back(folder.substr(folder.rfind('/') + 1));
    for (const std::string& file : ListFiles(root + "/" + folder, true))
      for (const std::string& included : Matches(ReadFile(file), "#include \"([a-z]+)/"))
        EXPECT_NE(std::ranges::find(lower, included), lower.end()) << file << " includes " << included;
  }
  EXPECT_EQ(lower.size(), ListDirectories(root + "/src").size() + 1);
}

}  // namespace
}  // namespace platform
