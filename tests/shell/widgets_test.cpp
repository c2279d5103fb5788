// Everything that screens share, in one scene. Look at its pictures in /tmp/widgets.

#include "foundation/i18n.h"
#include "foundation/red_dot.h"
#include "foundation/singleton_mono.h"
#include "foundation/time_left.h"
#include "models/lottery.h"
#include "net/udid_manager.h"
#include "platform/data/files.h"
#include "platform/system/device.h"
#include "platform/ui/list.h"
#include "roles/own_roles_manager.h"
#include "shell/user_profile_manager.h"
#include "shell/widgets/items.h"
#include "shell/widgets/players.h"
#include "shell/widgets/rewards.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

Rewards prizes;

// What there is, of each rarity.
void FillPrizes() {
  prizes = {RewardModel::CreateDiamond(25), RewardModel::CreateDiamond(400), RewardModel::CreateDiamond(3000),
            *RewardModel::CreateByQuantity(RewardType::BFDrawTicket, 3)};
  std::vector<OwnRole> roles = OwnRolesManager::Instance().GetAniListByType(AniTypes::BF);
  for (const OwnRole& partner : OwnRolesManager::Instance().GetAniListByType(AniTypes::Gf)) roles.push_back(partner);
  std::erase_if(roles, [](const OwnRole& role) {
    return OwnRolesManager::IsDefaultRid(role->Role.Rid) || role->Role.Icon.URL().empty();
  });
  ASSERT_GE(roles.size(), 3u);
  using enum RarityV2Type;
  for (int i = 0; const RarityV2Type rarity : {Rare, Super, Ultra, EX2}) {
    RewardModel won{.Type = RewardType::Role, .Role = roles[i++ % roles.size()]->Role};
    won.Role->rarityV2 = rarity;
    if (rarity == EX2) won.Role->EXLevel = 2;
    prizes.push_back(won);
  }
}

RewardModel NextLook() {
  RewardModel reward = prizes[4];
  reward.Role->EXLevel = 1;
  reward.Role->exRoles = {*reward.Role};
  reward.Role->exRoles->front().EXLevel = 2;
  reward.UnlockedEXLevel = 2;
  reward.BFChallenge = RoleChallengePreviewModel{.Role = std::make_shared<RoleModel>(*prizes[5].Role)};
  return reward;
}

constexpr const char* kStates[] = {"", "claimable", "received", "owned", "locked", "", "", ""};

constexpr Ranks kRanks[] = {Ranks::Bronze, Ranks::Silver, Ranks::Gold,   Ranks::Platinum, Ranks::Diamond,
                            Ranks::Crown,  Ranks::Master, Ranks::Legend, Ranks::Vantarch};

PlayerInfoModel Player(std::string name, Ranks rank, int level, std::string guild = "") {
  PlayerInfoModel player{.User = UserModel{.ScreenName = std::move(name)},
                         .RankInfo = VSRankModel{.Rank = static_cast<int>(rank), .Level = level}};
  if (!guild.empty()) player.Guild = GuildPlayerIntroModel{.GuildID = "1", .GuildName = guild};
  return player;
}

Task<> Nothing() { co_return; }

constexpr const char* kLook = R"(
box fill color=ground
  list items left=40 right=40 top=40 height=592 spacing=16
  row ranks left=24 right=24 top=680 height=120 spacing=12 distribute=0.5 across=0.5
  column players left=40 right=40 top=840 height=520 spacing=16
  text left left=40 top=1360 width=600 height=60 align=left
  image bell left=700 top=1350 size=80 corner=24 color=raised
    use RedDotComponent right=-12 top=-12 dot=test
  object pool left=40 right=40 top=1450 height=80
  object own left=40 top=1560 width=600 height=80
)";

class SharedWidgets : public View {
  const Object look = Layout::Parse("SharedWidgets", kLook).Make(object);
  List items = ui("items");
  Object ranks = ui("ranks"), players = ui("players");
  TimeLeft left = ui("left");

  void Created() override {
    items.Cells<ItemSlot>(
        4, 288, [] { return prizes.size(); },
        [](ItemSlot& slot, int i) {
          slot.Show(prizes[i]);
          slot.ShowState(kStates[i]);
        });
    items.Reload();
    for (const Ranks rank : kRanks) {
      const Object place = Object::Make("rank", ranks);
      place.SetSize({104, 104});
      const bool best = rank == Ranks::Vantarch;
      Open<RankImage>(place)->Show(
          VSRankModel{.Rank = static_cast<int>(rank), .Level = 3, .RankNum = best ? std::optional(12) : std::nullopt});
    }
    Open<PlayerRow>(players)->Show(Player("Odda", Ranks::Gold, 2, "Paper Boats"), I18N::Text("role_challenge_unlocked"),
                                   {{I18N::Text("role_challenge_go"), Nothing}, {I18N::Text("cancel"), Nothing}});
    Open<PlayerRow>(players)->Show(Player("<size=300>Halla", Ranks::Master, 0), I18N::Text("gift_skip"),
                                   {{I18N::Text("gift_take")}});
    Open<PlayerRow>(players)->Show(Player("Выдра с очень длинным именем", Ranks::Legend, 0, "星の橋"), "");
    Open<GuaranteeBar>(ui("pool"))->Show(ProgressModel{.Guarantee = 80, .Progress = 62});
    left.Until(AppState::ServerTime() + 5 * 3600 * 1000, "and_so_on_rewards");
    RedDots::Instance().Set("test/one", 3);
    RedDots::Instance().Set("test/two", 4);
  }
};
const SceneType<SharedWidgets> kScene;

class Widgets : public LocalGame {
 protected:
};

TEST_F(Widgets, ShowThemselvesInEveryLanguage) {
  SetScreenSize({1080, 1920});
  MakeDirectory(testing::TempDir() + "widgets");
  for (const std::string language : {"en", "ru", "zh-CN"}) {
    const auto shot = [&](const std::string& name) {
      return "shot " + testing::TempDir() + "widgets/" + language + "-" + name + ".png;";
    };
    Device().languages = language;
    SingletonHelper::DestroyAllInstance();
    Await(UDIDManager::TryFetchAsync());
    Await(UserProfileManager::Instance().FetchUserProfileAsync());
    Await(OwnRolesManager::Instance().InitOwnRoles());
    FillPrizes();
    LoadScene("SharedWidgets");
    Do("wait SharedWidgets; wait cover; sleep 1;" + shot("all"));
    EXPECT_EQ(Text(FindObject("SharedWidgets").FindBelow("valueText")).Get(), "7");

    const Task<> all = ShowRewardsTogether(prizes);
    Do("sleep 1;" + shot("many") + "tap GetRewardDialog/panel/doneButton");
    const Task<> raised = ShowRewards({prizes[1], NextLook()});
    Do("sleep 1;" + shot("one") + "tap GetRewardDialog/panel/doneButton; sleep 1;" + shot("level") +
       "tap upgradeButton; wait EXBFLevelUpDialog/panel/doneButton;" + shot("risen") +
       "tap EXBFLevelUpDialog/panel/doneButton; sleep 1;" + shot("challenge") +
       "tap RoleChallengeUnlockedDialog/panel/closeButton");
    const Task<> gifts = OpenGifts({prizes[6], prizes[1], prizes[3], prizes[7]});
    Do("sleep 0.5;" + shot("box") + "wait takeButton; sleep 0.5;" + shot("gift") + "tap skipButton; sleep 1;" +
       shot("list") + "tap GiftListDialog/panel/doneButton");
    EXPECT_TRUE(FramesUntil([&] { return all.Ended() && raised.Ended() && gifts.Ended(); }));
  }
}

}  // namespace
}  // namespace game
