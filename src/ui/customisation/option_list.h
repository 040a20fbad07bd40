// The options of one area in a row, each finish behind its heading.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/label.h"
#include "engine/uikit/lists/scroll_rect.h"
#include "engine/uikit/localisation/keys.h"
#include "game/customisation/customisation_preview.h"

namespace torvex::game {

class Amount;

// A colour with its finish, a decal, or the sign for "no decal".
class CustomisationSwatch : public Component {
    REGISTERED(CustomisationSwatch)
public:
    void Show(const CustomisationOption& option);

private:
    Ref<Image> m_colour_preview, m_image_preview, m_imageBacking, m_clear_image_preview;
    Ref<Image> m_gloss_overlay_image;
    OrderedMap<PaintCategory, Ref<Image>> m_finishOverlays;
};

void ShowPrice(const Ref<Amount>& amount, const CustomisationOption& option);  // hides it when there is none

class CustomisationScrollRect : public VantorScrollRect {
    REGISTERED(CustomisationScrollRect)
public:
    // Scrolls to the option with that key.
    void Show(std::vector<CustomisationRow> rows, const std::string& selectedKey);
    void SetSelectedElement(const std::string& key);  // empty marks none

    const std::vector<CustomisationRow>& Rows() const { return m_rows; }
    const std::string& SelectedKey() const { return m_selected_element_key; }
    int RowOfKey(const std::string& key) const;  // -1 for none

    std::function<void(const CustomisationOption&)> SelectAction;

    void OnLateUpdate() override;

private:
    void Fill();

    bool m_isFillPending = false;  // until the list has been laid out
    std::vector<CustomisationRow> m_rows;
    std::string m_selected_element_key;
};

class CustomisationScrollItem : public VantorScrollerItem {
    REGISTERED(CustomisationScrollItem)
public:
    void OnClicked();

protected:
    void OnIndexChanged(int index) override;

private:
    const CustomisationRow* Row() const;  // none beyond the list's end
    void ShowOption(const CustomisationOption& option, bool isSelected);

    Ref<Node> m_item_separator_container, m_item_element_container;
    Ref<Label> m_separatorText;
    Ref<Image> m_separatorImage;
    OrderedMap<PaintCategory, LocalisationKeys> m_separator_localisation_keys;
    OrderedMap<PaintCategory, Asset<Sprite>> m_separator_sprites;

    Ref<CustomisationSwatch> m_swatch;
    Ref<Label> m_nameText, m_statusText;
    Ref<Amount> m_price;
    Ref<Node> m_select_image, m_unpurchasable_overlay_image, m_unequipped_image, m_lock;
};

}  // namespace torvex::game
