// The editor of a club's badge: a symbol and a ground from two lists, and a colour for each. It works on a copy, which
// whoever opened it gets once the player is content.
#pragma once

#include "engine/uikit/lists/instance_container.h"
#include "engine/uikit/lists/scroll_rect.h"
#include "engine/uikit/screens/blurred_background.h"
#include "engine/uikit/widgets/vantor_button.h"
#include "ui/clubs/badge.h"

namespace torvex::game {

// ---------------------------------------------------------------- colours

class ClubIconColorSwatchPickerElement : public Component {
    REGISTERED(ClubIconColorSwatchPickerElement)
public:
    // Index is the colour's place in the palette and the only thing that a press reports.
    struct Data {
        torvex::Colour Color;
        int Index = 0;
    };
    // Replaces the callback along with the colour, so a swatch can be filled again for another
    // place. With an empty callback a press does nothing.
    void RefreshData(const Data& data, bool isSelected, std::function<void(int index)> onPressed);
    void SetSelected(bool isSelected);
    void OnPressed();

private:
    Ref<Image> m_colorImage;
    Ref<Node> m_selectedImage;
    std::function<void(int)> m_onPressedCallback;
    Data m_data;
};

// Shows the chosen colour; it opens or closes the swatches.
class ClubIconColorPickerButton : public Component {
    REGISTERED(ClubIconColorPickerButton)
public:
    void RefreshData(const Colour& colour);

private:
    Ref<Image> m_colorSampleImage;
};

// A palette with one marked swatch. Init has to come before RefreshData, which looks for the
// badge's colour among the colours that Init stored. A press marks the swatch and sends its colour
// out through m_colorPickEvent; the picker doesn't change the badge.
class ClubIconColorPicker : public InstanceContainer<ClubIconColorSwatchPickerElement> {
    REGISTERED(ClubIconColorPicker)
public:
    // Says which of the badge's two colours RefreshData reads. It has no bearing on the event,
    // whose receiver decides where the colour goes.
    NESTED_ENUM(IconSection, int32_t, Background, Icon)

    void Init(const std::vector<Colour>& colours);
    // Raises no event, so a receiver of the event may call it.
    void RefreshData(const Shared<ClubIcon>& clubIcon);
    void ToggleColorPicker();
    void OnSelect(int index);

protected:
    void OnItemInstantiated(const Ref<ClubIconColorSwatchPickerElement>& item, int index) override;

private:
    void MarkSelected();

    Ref<Node> m_pickerContainer;  // the swatches' panel
    IconSection m_currentIconSection = IconSection::Background;
    // Both carry the current colour; after a toggle only one of the two is active.
    Ref<ClubIconColorPickerButton> m_closedColorPickerButton, m_openColorPickerButton;
    std::vector<Action> m_colorPickEvent;  // takes the colour
    // Init leaves it alone, so a new palette is marked at the old place until RefreshData finds
    // the badge's colour.
    int m_selectedColorIndex = 0;
    std::vector<Colour> m_availableColors;
};

// ---------------------------------------------------------------- pictures

class ClubIconComponentElement : public Component {
    REGISTERED(ClubIconComponentElement)
public:
    void RefreshData(const std::string& imageName, const std::string& selectedImage);
    void OnImageSelected(const std::string& selectedImage);
    void SetColor(const Colour& colour);

private:
    // "Star" becomes "Star_Panel" or "Star_Thumb". m_imageName is stored in this form, so a name
    // has to pass through here before it is compared with it.
    std::string WithSize(const std::string& name) const {
        return name + (m_usePanelImage ? "_Panel" : "_Thumb");
    }

    Ref<Image> m_image;
    Ref<Node> m_selectedObject;
    Ref<VantorButton> m_button;
    Colour m_selectedColor = Colour::kWhite, m_unselectedColor = Colour::kWhite;
    bool m_usePanelImage = false;
    std::string m_imageName;  // with its size
};

// Some pictures in each of its rows.
class ClubIconComponentScrollRect : public VantorScrollRect {
    REGISTERED(ClubIconComponentScrollRect)
public:
    using Row = std::vector<std::string>;

    // Can be called again: rows, selection and callback are all replaced. A name that occurs twice
    // gets two places, and both are marked when it is chosen.
    void Init(const std::vector<std::string>& imageNames, const std::string& selectedImage,
              std::function<void(const std::string&)> onClicked);
    void OnImageSelected(const std::string& selectedImage);

    const std::vector<Row>& Rows() const { return m_data; }
    const std::string& SelectedImage() const { return m_selectedImage; }
    // Needs the callback from Init, as calling an empty std::function throws. The selection
    // doesn't change here; that is left to OnImageSelected.
    void Choose(const std::string& imageName) const { m_clickCallback(imageName); }

protected:
    void OnItemInstantiated(const Ref<VantorScrollerItem>& item) override;

private:
    // Pictures in a row; zero or less leaves the list empty.
    int m_rowAmount = 2;
    std::vector<Row> m_data;
    std::function<void(const std::string&)> m_clickCallback;
    std::string m_selectedImage;
};

// A row of the list that can be refilled: on a new index it takes that row's names and the
// selection from m_list, and a press goes back there as a name.
class ClubIconComponentScrollRectItem : public VantorScrollerItem {
    REGISTERED(ClubIconComponentScrollRectItem)
public:
    void Init(const Ref<ClubIconComponentScrollRect>& list) { m_list = list; }
    void OnButtonPress(int position);  // in its row
    void OnImageSelected(const std::string& selectedImage);

protected:
    void OnIndexChanged(int index) override;

private:
    std::vector<Ref<ClubIconComponentElement>> m_componentElements;
    Ref<ClubIconComponentScrollRect> m_list;
    ClubIconComponentScrollRect::Row m_currentData;
};

// ---------------------------------------------------------------- the popup

struct ClubIconEditorPopupData : VantorPopupData {
    REGISTERED(ClubIconEditorPopupData)
public:
    ClubIconEditorPopupData() = default;
    ClubIconEditorPopupData(Shared<game::ClubIcon> icon,
                            std::function<void(const Shared<game::ClubIcon>&)> callback)
        : ClubIcon(std::move(icon)), Callback(std::move(callback)) {}

    Shared<game::ClubIcon> ClubIcon;  // to start from; it stays as it is
    std::function<void(const Shared<game::ClubIcon>&)> Callback;
};

class ClubIconEditorPopup : public BlurredPopupBase<ClubIconEditorPopupData> {
    REGISTERED(ClubIconEditorPopup)
public:
    using Data = ClubIconEditorPopupData;

    // A payload that isn't a list returns before anything is touched, so such a refresh keeps what
    // the player has changed so far.
    void RefreshContent(const Value& payload) override;
    void OnBackgroundColorChanged(const Colour& colour);
    void OnIconColorChanged(const Colour& colour);
    void OnConfirmPressed();

private:
    void OnBackgroundSelected(const std::string& imageName);
    void OnIconSelected(const std::string& imageName);
    // Comes before ShowIcon, which marks the choices in the lists and palettes filled here.
    void FillLists();
    void ShowIcon();

    Ref<ClubIconElement> m_clubIconElement;
    Ref<ClubIconComponentScrollRect> m_backgroundScrollRect, m_iconScrollRect;
    Ref<ClubIconColorPicker> m_backgroundColorPicker, m_iconColorPicker;
    // The change handlers and ShowIcon use it without a check, so RefreshContent must have
    // received a badge before they run.
    Shared<ClubIcon> m_editableClubIcon;
};

}  // namespace torvex::game
