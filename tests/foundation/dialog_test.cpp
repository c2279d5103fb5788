#include <gtest/gtest.h>

#include "foundation/dialog_tool.h"
#include "foundation/exceptions.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/layout_components.h"
#include "foundation/player_message_dialog.h"
#include "foundation/red_dot.h"
#include "foundation/scopes.h"
#include "foundation/screen_helpers.h"
#include "foundation/shared_switch.h"
#include "foundation/text_line.h"
#include "foundation/toast.h"
#include "platform/net/http.h"
#include "platform/run/steps.h"
#include "platform/tree/scene.h"

namespace game {
namespace {

class Dialogs : public testing::Test {
 protected:
  void SetUp() override {
    ClearWorld();
    SetScreenSize({1080, 1920});
  }
  void TearDown() override {
    SingletonHelper::DestroyAllInstance();
    ClearWorld();
  }
  static void Step(double seconds = 0.05) {
    for (double left = seconds; left > 0; left -= 0.05) StepFrame(0.05);
  }
  static void Tap(const char* widget) {
    const auto tapped = RunSteps(std::string("tap ") + widget);
    for (int i = 0; i < 100 && !tapped.Ended(); ++i) StepFrame(0.016);
    ASSERT_TRUE(tapped.Ended()) << widget;
  }
};

TEST_F(Dialogs, ASharedDialogIsFilledAnewAndEndsOnce) {
  std::string done;
  auto* first = DialogTool::CreateAlertDialog({.message = "one", .doneAction = [&] { done += "old "; }});
  auto* alert =
      DialogTool::CreateAlertDialog({.message = "two", .doneText = "Go", .doneAction = [&] { done += "new "; }});
  ASSERT_EQ(first, alert);
  EXPECT_FALSE(alert->DoNotDismissWhenLoading);
  alert->OnDismissAction([&] {
    done += DialogManager::GetDialog<SimpleAlertDialog>() == alert ? "same " : "other ";
    alert->Dismiss();
  });
  alert->OnReleaseAction([&] { done += DialogManager::GetDialog<SimpleAlertDialog>() == alert ? "same " : "other "; });
  alert->Show();
  const auto gone = alert->WaitForDismiss();
  Tap("doneButton");
  Step();
  EXPECT_EQ(done, "same other new ");
  EXPECT_TRUE(gone.Ended());
}

TEST_F(Dialogs, CloseByAKeyOrATapBeside) {
  const auto tap = [](Vec2 point) {
    Feed({InputEvent::Kind::Down, 1, point, "", 0});
    Feed({InputEvent::Kind::Up, 1, point, "", 0});
  };
  const Vec2 beside{540, 60}, panel{100, 960};
  const Ref<BaseDialog> first = DialogTool::CreateDialog();
  first->Show();
  Step(0.1);
  tap(beside);  // too soon to be meant
  Step(0.5);
  tap(panel);
  EXPECT_TRUE(first);
  tap(beside);
  EXPECT_FALSE(first);
  const Ref<BaseDialog> page = DialogTool::CreateDialog();
  page->object.Get<ImagePart>()->color.a = 1;  // hides what lies below it
  page->Show();
  Step(0.5);
  tap(beside);
  EXPECT_TRUE(page);
  page->Dismiss();
  for (const auto key : {InputEvent::Kind::Back, InputEvent::Kind::Enter}) {
    const Ref<BaseDialog> next = DialogTool::CreateAlertDialog({.message = "read this"});
    next->Show();
    Step(0.2);
    tap(next->doneButton.ToScreen() * Vec2{});  // a second tap, for what lay there before
    EXPECT_TRUE(next);
    Step(0.5);
    tap(beside);
    EXPECT_TRUE(next);
    Feed({.kind = key});
    EXPECT_FALSE(next);
  }
}

TEST_F(Dialogs, FitTheScreenHoweverMuchTheySay) {
  std::string title, message;
  for (int i = 0; i < 50; ++i) title += "Hello ", message += "We rebuild the harbour tonight, and the day after. ";
  const Ref<BaseDialog> alert = DialogTool::CreateAlertDialog({.title = title, .message = message});
  alert->Show();
  Step(0.6);
  Tap("doneButton");
  EXPECT_FALSE(alert);
}

TEST_F(Dialogs, LieAboveEachOtherAndLeaveForALoadingScreen) {
  auto* below = DialogManager::GetIndependentDialog<PlainDialog>();
  auto* above = DialogManager::GetIndependentDialog<PlainDialog>();
  auto* prefab = DialogManager::GetDialogFromPrefab<PlainDialog>("gift", Layout::Find("DialogFrame"));
  auto* staying = DialogTool::CreateAlertDialog({.message = "stays"});
  EXPECT_EQ(above->object.Order(), below->object.Order() + 1);
  for (BaseDialog* dialog : std::initializer_list<BaseDialog*>{below, above, prefab, staying}) dialog->Show();
  const Ref<BaseDialog> refs[] = {below, above, prefab, staying};
  DialogManager::DismissAllDialog(above);
  EXPECT_FALSE(refs[0]);
  EXPECT_TRUE(refs[1]);
  EXPECT_FALSE(refs[2]);
  EXPECT_TRUE(refs[3]);

  DialogManager::AddBaseSort(DialogManager::SORTING_ORDER_LIMIT);
  EXPECT_EQ(DialogManager::GetIndependentDialog<PlainDialog>()->object.Order(), 100);
}

TEST_F(Dialogs, AFailureAsksWhetherToTryAgain) {
  for (const auto& [button, retry] : {std::pair("doneButton", true), {"cancelButton", false}, {"closeButton", false}}) {
    bool answer = !retry;
    const auto ask = [](bool* to) -> Task<> {
      *to = co_await Prompt::Retry(std::make_exception_ptr(NoResponseException()));
    };
    const auto asked = ask(&answer);
    Step(0.3);
    Tap(button);
    Step();
    EXPECT_TRUE(asked.Ended());
    EXPECT_EQ(answer, retry) << button;
  }
}

TEST_F(Dialogs, ErrorsAreExplained) {
  const auto web = [](HttpResult::Error error, int status) {
    HttpResult result;
    result.error = error, result.status = status;
    return std::make_exception_ptr(HttpError(result));
  };
  const std::string retry = I18N::Text("loading_fail_retry_later"), said = "There are no more tickets today.";
  const std::pair<std::exception_ptr, std::string> cases[] = {
      {std::make_exception_ptr(DiamondException("")), I18N::Text("diamond_not_enough")},
      {std::make_exception_ptr(ServerException(7, "")), retry + "\ncode:7"},
      {std::make_exception_ptr(ServerException(49, said)), said},
      {std::make_exception_ptr(WSCommonErrorException(WSCommonErrorModel{.Msg = said})), said},
      {std::make_exception_ptr(ServerException(68, "")), I18N::Text("login_msg_error_token_exp")},
      {web(HttpResult::Error::Connection, 0), I18N::Text("no_network")},
      {web(HttpResult::Error::Protocol, 503), retry + " code:503"},
      {web(HttpResult::Error::Data, 200), retry},
      {std::make_exception_ptr(TimeoutError()), retry},
      {std::make_exception_ptr(std::runtime_error("no bundle: /home/player/stage")), retry},
      {nullptr, retry}};
  for (const auto& [error, text] : cases) EXPECT_EQ(DialogTool::ErrorText(error), text);

  EXPECT_EQ(DialogTool::CreateErrorDialog(std::exception_ptr())->doneButton.Caption(), I18N::Text("ok"))
      << "nothing to try again";
  const ErrorDialog* asks = DialogTool::CreateErrorDialog(std::exception_ptr(), {.doneAction = [] {}});
  EXPECT_EQ(asks->doneButton.Caption(), I18N::Text("retry"));
  EXPECT_EQ(asks->messageLabel.Get(), I18N::Text("loading_fail_retry"));
  DialogTool::ShowSimpleErrorDialog(std::make_exception_ptr(Cancelled()));
  EXPECT_FALSE(DialogManager::IsDialogShowing<ErrorDialog>());
}

TEST_F(Dialogs, TheLoadingMaskStaysUntilTheLastHolderLetsGo) {
  Scope first = LoadingDialogDisplayScope(), second = LoadingDialogDisplayScope();
  Step(0.3);
  EXPECT_TRUE(FindVisible("spinner"));
  first.Close();
  Step();
  EXPECT_TRUE(FindVisible("spinner"));
  second.Close();
  Step();
  EXPECT_FALSE(FindVisible("spinner"));
  const Scope again = LoadingDialogDisplayScope();
  EXPECT_TRUE(FindVisible("spinner"));
}

TEST_F(Dialogs, TheLoadingMaskStepsBackForAQuestion) {
  const Scope mask = LoadingDialogDisplayScope();
  Task<bool> asked = Prompt::Retry(std::make_exception_ptr(NoResponseException()));
  Step(0.5);
  const Scope another = LoadingDialogDisplayScope();
  EXPECT_FALSE(FindVisible("spinner"));
  Tap("doneButton");
  Step();
  EXPECT_TRUE(asked.Ended());
  EXPECT_TRUE(FindVisible("spinner"));
}

TEST_F(Dialogs, ToastsLeaveByThemselves) {
  ToastMessageManager::Instance().ShowMessage("Nova likes you");
  ToastManager::Show("12345678901234567890123456789012345678901234567890");  // 3 s in English
  Step(2.5);
  EXPECT_TRUE(FindVisible("tipText"));
  Step(1.5);
  EXPECT_FALSE(FindVisible("tipText"));
  EXPECT_TRUE(FindVisible("textField"));
  Step(2);
  EXPECT_FALSE(FindVisible("textField"));
}

class InviteDialog : public BasePlayerMessageDialog {
 public:
  static inline std::string answers;

 private:
  void OnCancel() override { answers += "no "; }
  Task<> OnApply() override {
    answers += "yes ";
    return {};
  }
};

TEST_F(Dialogs, CarryTheRequestsOfOtherPlayers) {
  const Ref<InviteDialog> invite = DialogManager::GetDialog<InviteDialog>();
  invite->Show();
  Step(0.3);
  Tap("doneButton");
  EXPECT_TRUE(invite);
  Tap("cancelButton");
  EXPECT_FALSE(invite);
  EXPECT_EQ(InviteDialog::answers, "yes no ");
}

TEST_F(Dialogs, BadgesCapTheirCount) {
  auto* badge = Open<RedDotComponent>(DialogManager::DialogParent());
  const std::pair<int, std::string> cases[] = {{0, ""}, {99, "99"}, {100, "99+"}};
  for (const auto& [value, text] : cases) {
    badge->SetValue(value);
    EXPECT_EQ(badge->object.Active(), value > 0);
    if (value > 0) EXPECT_EQ(Text(badge->object.FindBelow("valueText")).Get(), text);
  }
}

TEST(ScreenHelpers, MeasureWhatLiesOutsideTheSafeArea) {
  SetScreenSize({2160, 4800}, {0, 80, 2160, 4600});
  EXPECT_EQ(ScreenUtils::GetCanvasOutsideTop(), 60);
  EXPECT_EQ(ScreenUtils::GetCanvasOutsideBottom(), 40);
  SetScreenSize({1080, 1920});
}

TEST_F(Dialogs, LongTextsRunThroughTheirPlaceAndShortOnesStandStill) {
  const Object canvas = Object::Make("canvas");
  canvas.MakeCanvas(0);
  Layout::Parse("strip", "box strip width=400 height=64 clip\n  text title fill align=left +Marquee \"Short\"")
      .Make(canvas);
  const Text title(canvas.FindBelow("title"));
  const float start = title.Position().x;
  Step(2);
  EXPECT_EQ(title.Position().x, start);
  const std::string name = "A title that is far too long for its place";
  title = name;
  for (int again = 0; again < 2; ++again) {
    title.Object::Get<MarqueeForText>()->StartMarquee();
    EXPECT_EQ(Text(title).Get(), name + "        " + name);
    Step(0.8);
    EXPECT_EQ(title.Position().x, start);
    Step(1.2);
    EXPECT_LT(title.Position().x, start - 40);
  }
}

TEST_F(Dialogs, ALineCanBeMadeAnewFromItsPatterns) {
  const Object canvas = Object::Make("canvas");
  canvas.MakeCanvas(0);
  const Object row = Layout::Parse("line", "row line1\n  text plain \"x\"\n  text gold \"y\"").Make(canvas);
  for (const char* count : {"20", "5"}) {
    I18NUtils::AssembleSplittedTextByText(row, Text(row.Find("plain")), {Text(row.Find("gold"))}, "Won _$$_!", {count});
    std::string line;
    for (const Object& piece : row.Children())
      if (piece.Active()) line += Text(piece).Get();
    EXPECT_EQ(line, "Won\u00A0" + std::string(count) + "!");
  }
  const std::string name(60, 'M');  // what is said of it has to fit beside it
  row.SetWidth(400);
  I18NUtils::AssembleSplittedTextByText(row, Text(row.Find("plain")), {Text(row.Find("gold"))}, "_$$_ has won.",
                                        {name});
  float width = 0;
  for (const Object& piece : row.Children())
    if (piece.Active()) width += piece.Size().x;
  EXPECT_NEAR(width, 400, 1);
}

TEST_F(Dialogs, NamesAreShortAndTheirTagsDoNothing) {
  EXPECT_EQ(NameAsWritten("<b>\nKim"), "<\u200Cb> Kim");
  EXPECT_LT(NameAsWritten(std::string(1'000'000, '<')).size(), 1000u);
}

TEST_F(Dialogs, ContentKeepsClearOfTheNotch) {
  SetScreenSize({1080, 2400}, {0, 80, 1080, 2220});
  const Object canvas = Object::Make("canvas");
  canvas.MakeCanvas(0);
  const Object body = Layout::Parse("body", "object body fill +SafeArea").Make(canvas);
  Step();
  EXPECT_EQ(body.Size().y, 2220);
  EXPECT_EQ((body.ToScreen() * Vec2{0, body.LocalRect().y}).y, 80);
}

TEST(SharedSwitches, ReturnWhenTheLastHolderLetsGo) {
  SharedSwitch muted(false);
  std::string seen;
  const Scope watch = muted.Watch().Subscribe([&](bool on) { seen += on ? "on " : "off "; });
  Scope first = muted.Hold(), second = muted.Hold();
  first.Close();
  first.Close();
  EXPECT_TRUE(muted);
  second.Close();
  EXPECT_EQ(seen, "off on off ");
  const auto late = std::make_unique<SharedSwitch>(false)->Hold();  // outlives it
}

}  // namespace
}  // namespace game
