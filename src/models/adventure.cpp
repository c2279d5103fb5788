#include "models/adventure.h"

namespace game {

void AdventureScene::Json(platform::JsonFields& f) { f("picture", Picture)("caption", Caption); }
void AdventureSection::Json(platform::JsonFields& f) {
  f.Vital("section_id", SectionId).Vital("stage", Stage)("cover", Cover);
  f("i18n_key", I18NKey)("i18n_words", I18NWords)("start_text", StartText);
  f("begin_animation", BeginAnimation)("end_animation", EndAnimation);
  f("before", Before)("after", After);
}
void AdventureChapter::Json(platform::JsonFields& f) {
  f.Vital("chapter_id", ChapterId)("title", Title)("cover", Cover);
  f("sections", Sections)("rewards", Rewards);
}
void AdventureModel::Json(platform::JsonFields& f) { f("chapters", Chapters); }

}  // namespace game
