// What every screen needs to fill its widgets. A template may leave a widget out; what is meant for it is then
// skipped, here once for all screens.
#pragma once

#include "core/date.h"
#include "engine/uikit/image.h"
#include "engine/uikit/label.h"
#include "engine/uikit/widgets/screen_images.h"

namespace torvex {
class Control;
}

namespace torvex::game {

inline void SetActive(const Ref<Node>& node, bool isActive) {
    if (node) node->SetActive(isActive);
}
template <class T>
void SetActive(const Ref<T>& widget, bool isActive) {
    if (widget) widget->GetNode()->SetActive(isActive);
}
// Of the component alone; its node and the children stay.
inline void SetVisible(const Ref<Component>& widget, bool isVisible) {
    if (widget) widget->SetEnabled(isVisible);
}

void SetSprite(const Ref<Image>& image, const Shared<Sprite>& sprite);
// A sprite or a texture whose name only the data know. An empty name changes nothing.
void LoadPicture(const Ref<Image>& image, const std::string& name,
                 ScreenImageFlags flags = ScreenImageFlags::Misc, const Colour& tint = Colour::kWhite);
// A sprite in place of what LoadPicture has put there or is still fetching.
void ReplacePicture(const Ref<Image>& image, const Shared<Sprite>& sprite,
                    const Colour& tint = Colour::kWhite);
void SetTint(const Ref<Graphic>& graphic, const Colour& colour);
// Of an image that LoadPicture may still be filling: until its picture is there, nothing is seen of it.
void TintPicture(const Ref<Graphic>& graphic, const Colour& colour);
void SetInteractable(const Ref<Control>& control, bool isInteractable);
// A spinner takes the place of the button's face, and presses do nothing.
void SetWaiting(const Ref<Control>& button, bool isWaiting);

std::string CarClassName(CarClass carClass);  // "Off-road", in the player's language
std::string FormatAmount(int64_t amount);     // "18,500"
std::string FormatGain(int64_t amount);       // "+1,240"
std::string FormatCountdown(Duration left);   // "3h 12m", in the player's language; "0s" once it is over

// In the player's language, and as his country writes it.
std::string FormatDate(DateTime date);  // "12/24/2026" or "24.12.2026"
std::string FormatLongDate(
    DateTime date);  // "Thursday, December 24, 2026" or "Donnerstag, 24. Dezember 2026"
std::string FormatTimeOfDay(DateTime date);  // "6:30 PM" or "18:30"

// Adds copies of a template until the parent has that many children.
void EnsureChildren(const Ref<Node>& parent, const std::string& childTemplate, int count);

// Shows one row for each item and hides the other rows: fill(row, item).
template <class Row, class Items, class Fill>
void FillRows(const std::vector<Ref<Row>>& rows, const Items& items, const Fill& fill) {
    auto item = std::begin(items);
    for (const Ref<Row>& row : rows) {
        const bool isUsed = item != std::end(items);
        SetActive(row, isUsed);
        if (row && isUsed) fill(*row, *item);
        if (isUsed) ++item;
    }
}

// The same for a number of items that the template can't know. The rows are the parent's children; missing ones are
// made from the named template. Long lists need a scroller instead.
template <class Row, class Items, class Fill>
void FillRows(const Ref<Node>& parent, const std::string& rowTemplate, const Items& items, const Fill& fill) {
    if (!parent) return;
    EnsureChildren(parent, rowTemplate, static_cast<int>(std::distance(std::begin(items), std::end(items))));
    std::vector<Ref<Row>> rows;
    for (const Ref<Node>& child : parent->Children()) rows.push_back(child->Find<Row>());
    FillRows(rows, items, fill);
}

}  // namespace torvex::game
