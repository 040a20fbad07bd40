/*
 * Lets the player compose a badge and hands it over on confirmation. A press on a picture goes
 * from its row through the list's callback to the popup, and a swatch raises its picker's colour
 * event. The popup's handlers write the choice into one working badge, and ShowIcon then brings
 * the preview, the pickers and the lists into line with it. The lists and palettes have to be
 * filled before that, because marking a choice works on what filling has set up.
 */
#include "ui/clubs/badge_editor.h"

#include "engine/uikit/widgets/screen_image_loader.h"
#include "game/base/game.h"
#include "game/clubs/club_manager.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {

DESCRIBE(ClubIconColorSwatchPickerElement, Component) {
    FIELDS(m_colorImage, m_selectedImage);
    OPERATIONS(OnPressed);
}
DESCRIBE(ClubIconColorPickerButton, Component) { FIELDS(m_colorSampleImage); }
DESCRIBE(ClubIconColorPicker, InstanceContainerBase) {
    FIELDS(m_pickerContainer, m_currentIconSection, m_closedColorPickerButton, m_openColorPickerButton,
           m_colorPickEvent);
    OPERATIONS(ToggleColorPicker);
}
DESCRIBE(ClubIconComponentElement, Component) {
    FIELDS(m_image, m_selectedObject, m_button, m_selectedColor, m_unselectedColor, m_usePanelImage);
}
DESCRIBE(ClubIconComponentScrollRect, VantorScrollRect) { FIELDS(m_rowAmount); }
DESCRIBE(ClubIconComponentScrollRectItem, VantorScrollerItem) {
    FIELDS(m_componentElements);
    OPERATIONS(OnButtonPress);
}
DESCRIBE(ClubIconEditorPopupData, VantorPopupData) {}
DESCRIBE(ClubIconEditorPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_clubIconElement, m_backgroundScrollRect, m_iconScrollRect,
           m_backgroundColorPicker, m_iconColorPicker);
    OPERATIONS(OnBackgroundColorChanged, OnIconColorChanged, OnConfirmPressed);
}

// ---------------------------------------------------------------- colours

void ClubIconColorSwatchPickerElement::RefreshData(const Data& data, bool isSelected,
                                                   std::function<void(int)> onPressed) {
    m_data = data;
    m_onPressedCallback = std::move(onPressed);
    SetTint(m_colorImage, data.Color);
    SetSelected(isSelected);
}

void ClubIconColorSwatchPickerElement::SetSelected(bool isSelected) {
    SetActive(m_selectedImage, isSelected);
}

void ClubIconColorSwatchPickerElement::OnPressed() {
    if (m_onPressedCallback) m_onPressedCallback(m_data.Index);
}

void ClubIconColorPickerButton::RefreshData(const Colour& colour) { SetTint(m_colorSampleImage, colour); }

void ClubIconColorPicker::Init(const std::vector<Colour>& colours) {
    m_availableColors = colours;
    // OnItemInstantiated reads m_availableColors, so the palette is stored before the items are
    // refreshed.
    RefreshItems(m_availableColors);
}

void ClubIconColorPicker::OnItemInstantiated(const Ref<ClubIconColorSwatchPickerElement>& item, int index) {
    item->GetNode()->SetActive(true);
    // The swatch is given its place in the palette and reports that on a press, so OnSelect can
    // look the colour up again.
    item->RefreshData({m_availableColors[static_cast<size_t>(index)], index}, index == m_selectedColorIndex,
                      [this](int pressed) { OnSelect(pressed); });
}

// A colour that the palette lacks leaves the mark where it is.
void ClubIconColorPicker::RefreshData(const Shared<ClubIcon>& clubIcon) {
    if (!clubIcon) return;
    const Colour colour =
        m_currentIconSection == IconSection::Background ? clubIcon->backgroundColor : clubIcon->iconColor;
    for (const auto& button : {m_closedColorPickerButton, m_openColorPickerButton})
        if (button) button->RefreshData(colour);

    // The squared distance over all four channels allows for rounding. A difference of 0.000001 in
    // one channel gives about 1e-12 and still matches, while one step of an 8-bit channel, 1/255,
    // gives about 0.000015 and doesn't.
    const auto isSame = [&](const Colour& other) {
        const Vector4 difference =
            Vector4(other.r, other.g, other.b, other.a) - Vector4(colour.r, colour.g, colour.b, colour.a);
        return glm::dot(difference, difference) < 1e-10f;
    };
    // If the palette holds a colour twice, the first one gets the mark.
    if (const auto found = std::ranges::find_if(m_availableColors, isSame); found != m_availableColors.end())
        m_selectedColorIndex = static_cast<int>(found - m_availableColors.begin());
    MarkSelected();
}

// Goes over all the swatches, so the old mark disappears as the new one is set. It relies on the
// items being in palette order.
void ClubIconColorPicker::MarkSelected() {
    for (size_t i = 0; i < m_instantiatedItems.size(); ++i)
        m_instantiatedItems[i]->Find<ClubIconColorSwatchPickerElement>()->SetSelected(static_cast<int>(i) ==
                                                                                      m_selectedColorIndex);
}

void ClubIconColorPicker::ToggleColorPicker() {
    if (!m_pickerContainer) return;
    // The panel's own active state is the only record of whether the picker is open, and both
    // buttons are derived from it.
    const bool isOpen = !m_pickerContainer->IsActiveSelf();
    m_pickerContainer->SetActive(isOpen);
    SetActive(m_closedColorPickerButton, !isOpen);
    SetActive(m_openColorPickerButton, isOpen);
}

void ClubIconColorPicker::OnSelect(int index) {
    // The index is set before the event goes out, because a receiver may call RefreshData, which
    // marks the swatches by this index and may replace it.
    m_selectedColorIndex = index;
    if (index < 0) return;
    if (index < std::ssize(m_availableColors))
        InvokeAll(m_colorPickEvent, m_availableColors[static_cast<size_t>(index)]);
    MarkSelected();
}

// ---------------------------------------------------------------- pictures

void ClubIconComponentElement::RefreshData(const std::string& imageName, const std::string& selectedImage) {
    // Both names get the same size ending before they are compared, so callers can pass them as
    // the badge stores them.
    m_imageName = WithSize(imageName);
    const bool isSelected = m_imageName == WithSize(selectedImage);
    // The tint goes along with the load; the mark and the button's state follow in
    // OnImageSelected.
    LoadPicture(m_image, m_imageName, ScreenImageFlags::Club,
                isSelected ? m_selectedColor : m_unselectedColor);
    OnImageSelected(selectedImage);
}

void ClubIconComponentElement::OnImageSelected(const std::string& selectedImage) {
    const bool isSelected = m_imageName == WithSize(selectedImage);
    SetActive(m_selectedObject, isSelected);
    if (m_button) m_button->SetSelected(isSelected);
    SetColor(isSelected ? m_selectedColor : m_unselectedColor);
}

// Also of a picture that is still being loaded.
void ClubIconComponentElement::SetColor(const Colour& colour) {
    if (const auto loader = m_image ? m_image->Find<ScreenImageLoader>() : nullptr)
        loader->SetLoadedColour(colour);
}

void ClubIconComponentScrollRect::Init(const std::vector<std::string>& imageNames,
                                       const std::string& selectedImage,
                                       std::function<void(const std::string&)> onClicked) {
    m_clickCallback = std::move(onClicked);
    m_selectedImage = selectedImage;
    m_data.clear();
    // Cuts the names into rows of m_rowAmount, and the last row takes what is left: five names at
    // two a row give rows of 2, 2 and 1. With an amount of zero the loop would never advance, so
    // zero or less gives no rows at all.
    for (auto name = imageNames.begin(); m_rowAmount > 0 && name != imageNames.end();) {
        const auto end = name + std::min<ptrdiff_t>(m_rowAmount, imageNames.end() - name);
        m_data.emplace_back(name, end);
        name = end;
    }
    // Rows read their names and the selected image from this list when their index changes, so
    // both are in place before the count is set.
    SetItemCount(static_cast<int>(m_data.size()));
    RefreshContent();
}

void ClubIconComponentScrollRect::OnImageSelected(const std::string& selectedImage) {
    // Kept here as well as passed on, because a row that later gets another index asks the list
    // for the selection.
    m_selectedImage = selectedImage;
    for (const Ref<VantorScrollerItem>& item : Items())
        if (const auto row = item.As<ClubIconComponentScrollRectItem>()) row->OnImageSelected(selectedImage);
}

void ClubIconComponentScrollRect::OnItemInstantiated(const Ref<VantorScrollerItem>& item) {
    // A row needs its list before it gets an index, or OnIndexChanged leaves it without names.
    if (const auto row = item.As<ClubIconComponentScrollRectItem>()) row->Init(this);
}

void ClubIconComponentScrollRectItem::OnIndexChanged(int index) {
    VantorScrollerItem::OnIndexChanged(index);
    if (!m_list || index < 0 || index >= std::ssize(m_list->Rows())) return;
    // A copy, so a press picks from the names this row was filled with.
    m_currentData = m_list->Rows()[static_cast<size_t>(index)];
    FillRows(m_componentElements, m_currentData,
             [this](ClubIconComponentElement& element, const std::string& name) {
                 element.RefreshData(name, m_list->SelectedImage());
             });
}

void ClubIconComponentScrollRectItem::OnButtonPress(int position) {
    // The last row can hold fewer names than it has elements, so a position past its end does
    // nothing. A row without a list has no names either and stops here too.
    if (position >= 0 && position < std::ssize(m_currentData))
        m_list->Choose(m_currentData[static_cast<size_t>(position)]);
}

void ClubIconComponentScrollRectItem::OnImageSelected(const std::string& selectedImage) {
    for (const Ref<ClubIconComponentElement>& element : m_componentElements)
        if (element) element->OnImageSelected(selectedImage);
}

// ---------------------------------------------------------------- the popup

void ClubIconEditorPopup::RefreshContent(const Value& payload) {
    if (!payload.Is<List<Value>>()) return;  // it isn't being opened
    BlurredPopupBase::RefreshContent(payload);
    if (!m_popupData || !m_popupData->ClubIcon) return;
    // FillLists and ShowIcon read this copy without a check, so it has to exist first.
    m_editableClubIcon = m_popupData->ClubIcon.Clone();
    FillLists();
    ShowIcon();
}

void ClubIconEditorPopup::FillLists() {
    const auto settings = Game::ClubManager()->ClubSettings();
    // Without settings the lists and palettes aren't filled, but ShowIcon still runs afterwards
    // and shows the badge.
    if (!settings) return;
    m_backgroundScrollRect->Init(settings->AvailableIconBackgrounds(), m_editableClubIcon->backgroundName,
                                 [this](const std::string& name) { OnBackgroundSelected(name); });
    m_iconScrollRect->Init(settings->AvailableIconForegrounds(), m_editableClubIcon->iconName,
                           [this](const std::string& name) { OnIconSelected(name); });
    m_backgroundColorPicker->Init(settings->AvailableIconBackgroundColorPalete());
    m_iconColorPicker->Init(settings->AvailableIconForegroundColorPalete());
}

// Runs in full after each change, so a handler need only set one member. The pickers' RefreshData
// raises no event, so this can't lead back into the colour handlers, and OnImageSelected moves the
// marks without loading the pictures again.
void ClubIconEditorPopup::ShowIcon() {
    m_clubIconElement->RefreshData(m_editableClubIcon);
    m_backgroundColorPicker->RefreshData(m_editableClubIcon);
    m_iconColorPicker->RefreshData(m_editableClubIcon);
    m_backgroundScrollRect->OnImageSelected(m_editableClubIcon->backgroundName);
    m_iconScrollRect->OnImageSelected(m_editableClubIcon->iconName);
}

void ClubIconEditorPopup::OnBackgroundSelected(const std::string& imageName) {
    m_editableClubIcon->backgroundName = imageName;
    ShowIcon();
}

void ClubIconEditorPopup::OnBackgroundColorChanged(const Colour& colour) {
    m_editableClubIcon->backgroundColor = colour;
    ShowIcon();
}

void ClubIconEditorPopup::OnIconSelected(const std::string& imageName) {
    m_editableClubIcon->iconName = imageName;
    ShowIcon();
}

void ClubIconEditorPopup::OnIconColorChanged(const Colour& colour) {
    m_editableClubIcon->iconColor = colour;
    ShowIcon();
}

void ClubIconEditorPopup::OnConfirmPressed() {
    // Without a callback there is nobody to take the badge, and the popup stays open.
    if (!m_popupData || !m_popupData->Callback) return;
    // The receiver gets the working badge itself, not a further copy.
    m_popupData->Callback(m_editableClubIcon);
    Close();
}

namespace {

// The callback does nothing with the badge, but it has to be there, or OnConfirmPressed would
// return before closing.
Value SampleData() {
    return Make<ClubIconEditorPopupData>(Make<ClubIcon>(Game::ClubManager()->NewClub()),
                                         [](const Shared<ClubIcon>&) {});
}

const ScreenSample kEditor({.name = PopupNames::ClubIconEditorPopup, .data = SampleData});
const ScreenSample kColours(
    {.name = PopupNames::ClubIconEditorPopup, .variant = "colours", .data = SampleData, .then = [] {
         const auto popup = ScreenManager::Get()->GetPopupInstance(PopupNames::ClubIconEditorPopup);
         // Toggles each picker below the popup's node, so one that starts closed is shown with its
         // swatches.
         for (const auto& picker : popup->GetNode()->FindAllInChildren<ClubIconColorPicker>())
             picker->ToggleColorPicker();
     }});

}  // namespace

}  // namespace torvex::game
