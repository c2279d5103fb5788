#pragma once
// Views: a component that names its widgets where it declares them. That table is all the wiring there is.
//
//   class TopBar : public View {
//     Text title = ui("title");
//     Button search = ui("search"), close = ui("close");
//     Task<> Start() override { search.OnClick([this] { Search("abc"); }); co_return; }
//   };
//   TopBar* bar = Open<TopBar>(parent);
//
// The layout file is named as the view. A widget that it does not mention is made by ui() and placed in a column with
// its name as the caption, so every screen works before anyone draws it. ui_if() makes nothing.

#include <string>
#include <string_view>

#include "platform/tree/layout.h"
#include "platform/ui/widgets.h"

namespace platform {

Object FindOrMakeWidget(Object view, const char* name, const char* kind);  // kind null: find only

template <class W>
constexpr const char* kWidgetKind = "object";
template <>
inline constexpr const char* kWidgetKind<Text> = "text";
template <>
inline constexpr const char* kWidgetKind<Image> = "image";
template <>
inline constexpr const char* kWidgetKind<Button> = "button";

class View : public Component {
 protected:
  struct UiName {
    Object view;
    const char* name;
    bool make;
    template <class W>
      requires std::derived_from<W, Object>
    operator W() const {
      return W(FindOrMakeWidget(view, name, make ? kWidgetKind<W> : nullptr));
    }
  };
  UiName ui(const char* name) const { return {object, name, true}; }
  UiName ui_if(const char* name) const { return {object, name, false}; }
};

Object MakeLayout(const std::string& name, Object parent);  // an empty object that fills its parent if no file is there

// Makes a view with its layout. Its constructor and created hook have run when this returns, its start hook has not:
// the caller fills it in between.
template <class V, class... Args>
V* Open(Object parent = {}, Args&&... args) {
  return MakeLayout(TypeName<V>(), parent).template Add<V>(std::forward<Args>(args)...);
}

}  // namespace platform
