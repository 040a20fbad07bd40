// A release build has no debug panel, so nobody ever runs a page. Saying so lets the compiler drop the pages' code
// and texts, and this folder's sources stay out of the build.
#pragma once

#include "engine/devgui/gui.h"

// clang-format off
#define NEVER_CALLED { __builtin_unreachable(); }

namespace torvex {

// The pages' code still has to compile and link, so what it names gets a body here that promises
// the compiler it is never entered. Actually reaching one is undefined behaviour, not an orderly
// stop. A function that pages use and whose source stays out of the build needs its line here too,
// or a release build can fail to link. Being inline lets many sources include the header.
inline GuiStyle GuiStyle::Align(float) const NEVER_CALLED
inline GuiStyle GuiStyle::Bold() const NEVER_CALLED
inline GuiStyle GuiStyle::Colourise(const Colour&) const NEVER_CALLED
inline GuiStyle GuiStyle::TextSize(float) const NEVER_CALLED
inline GuiStyle GuiStyle::RichText() const NEVER_CALLED
inline GuiStyle GuiStyle::StripPadding(StripEdge) const NEVER_CALLED
inline GuiStyle GuiStyle::StripMargin(StripEdge) const NEVER_CALLED
inline void Gui::Label(std::string_view, GuiOptions) NEVER_CALLED
inline void Gui::Label(std::string_view, const GuiStyle&, GuiOptions) NEVER_CALLED
inline bool Gui::Button(std::string_view, GuiOptions) NEVER_CALLED
inline bool Gui::Button(std::string_view, const GuiStyle&, GuiOptions) NEVER_CALLED
inline bool Gui::Button(const Box&, std::string_view, const GuiStyle&) NEVER_CALLED
inline bool Gui::Toggle(bool, std::string_view, GuiOptions) NEVER_CALLED
inline float Gui::Slider(float, float, float, GuiOptions) NEVER_CALLED
inline std::string Gui::TextField(std::string, GuiOptions) NEVER_CALLED
inline int Gui::SelectionGrid(int, const std::vector<std::string>&, int) NEVER_CALLED
inline void Gui::Space(float) NEVER_CALLED
inline void Gui::FlexibleSpace() NEVER_CALLED
inline bool Gui::IsMeasuring() NEVER_CALLED
inline GuiEventType Gui::EventType() NEVER_CALLED
inline Box Gui::LastRect() NEVER_CALLED
inline bool GuiThings::Toggle(bool&, std::string_view, GuiOptions) NEVER_CALLED
inline bool GuiThings::Slider(float&, std::string_view, float, float) NEVER_CALLED
inline void GuiGroup::Start(const GuiContent&, const GuiStyle&, const GuiOptions&) NEVER_CALLED
inline void GuiGroup::Dispose() { static_cast<void>(Align), static_cast<void>(Started); }
// Dispose, above, and the destructor of GuiScrollContainer have bodies that may be run: their
// casts do nothing but count as a use of fields that this header otherwise never reads. EndGroup
// is unreachable instead.
inline void GuiGroup::EndGroup() NEVER_CALLED
inline void GuiGroup::StartLine(Direction, const GuiContent&, const GuiStyle&, const GuiOptions&) NEVER_CALLED
inline void GuiArea::StartGroup(const GuiContent&, const GuiStyle&, const GuiOptions&) NEVER_CALLED
inline GuiColour::GuiColour(Colour& tint, const Colour&, Mode) : m_tint(tint), Original(tint) NEVER_CALLED
inline GuiSkinOverride::GuiSkinOverride(std::string_view, const GuiStyle&) NEVER_CALLED
inline GuiScrollContainer::GuiScrollContainer(GuiScroll& scroll, const GuiStyle&, bool, bool, GuiOptions)
    : Scroll(scroll) NEVER_CALLED
inline GuiScrollContainer::~GuiScrollContainer() { static_cast<void>(Scroll), static_cast<void>(Position); }
// No Vector2 is made, and none is needed: control can't arrive at the closing brace, so the absent
// return does no harm.
inline Vector2 GuiScroll::GetPosition() NEVER_CALLED

}  // namespace torvex
// clang-format on
