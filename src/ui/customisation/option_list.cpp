/*
 * Shows the options of one area as a scrolling list. The scroll rect holds the rows and the key of
 * the selected one; an item finds its own row through its parent when its index changes and draws
 * either a heading or an option. A click goes the other way, from the item to the list's
 * SelectAction. Rows that arrive before the list has a size wait in the scroll rect until a late
 * update finds room for them.
 */
#include "ui/customisation/option_list.h"

#include "core/letter_case.h"
#include "engine/uikit/localisation/texts.h"
#include "ui/kit/elements.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

// None where a price or a padlock says it.
LocalisationKeys StatusOf(const CustomisationOption& option) {
    // The first match wins, so an owned factory option reads FACTORY, and one that is both owned
    // and unequipped reads OWNED. The clear option is answered before the record is read.
    if (option.IsClear()) return LocalisationKeys::NONE_AVAILABLE;
    if (option.record->Factory()) return LocalisationKeys::FACTORY;
    if (option.isOwned) return LocalisationKeys::OWNED;
    return option.isUnequipped ? LocalisationKeys::UNEQUIPPED : LocalisationKeys::None;
}

// Not everybody can tell red from green. A factory's own colour has no name.
std::string ColourNameOf(const CustomisationOption& option) {
    // The colour's key picks the text: "red" asks for COLOUR_RED. A colour without such a key gets
    // an empty name.
    const auto name = TryParse<LocalisationKeys>("COLOUR_" + ToUpper(option.colourKey));
    return name ? Localise(*name) : "";
}

// A dark decal needs a light ground, and the other way round.
Colour BackingFor(const Colour& decal) {
    using Tint = Palette::Key;
    // The sum of the three channels decides, and alpha has no part in it. Channels of 0.2, 0.3 and
    // 0.4 add up to 0.9, which is dark; three times 0.5 is exactly 1.5 and counts as light.
    const bool isDark = decal.r + decal.g + decal.b < 1.5f;
    return Palette::GetColour(isDark ? Tint::CustomisationThumbnailsLight
                                     : Tint::CustomisationThumbnailsDark);
}

}  // namespace

DESCRIBE(CustomisationSwatch, Component) {
    FIELDS(m_colour_preview, m_image_preview, m_imageBacking, m_clear_image_preview, m_gloss_overlay_image,
           m_finishOverlays);
}
DESCRIBE(CustomisationScrollRect, VantorScrollRect) {}
DESCRIBE(CustomisationScrollItem, VantorScrollerItem) {
    FIELDS(m_item_separator_container, m_item_element_container, m_separatorText, m_separatorImage,
           m_separator_localisation_keys, m_separator_sprites);
    FIELDS(m_swatch, m_nameText, m_statusText, m_price, m_select_image, m_unpurchasable_overlay_image,
           m_unequipped_image, m_lock);
    OPERATIONS(OnClicked);
}

void CustomisationSwatch::Show(const CustomisationOption& option) {
    // A thumbnail takes the place of the plain colour. The clear option never shows the plain
    // colour either.
    const bool isPicture = !option.thumbnail.empty(), isColour = !isPicture && !option.IsClear();
    SetActive(m_clear_image_preview, option.IsClear());
    SetActive(m_imageBacking, isPicture);
    SetTint(m_imageBacking, BackingFor(option.colour));
    LoadPicture(m_image_preview, option.thumbnail, ScreenImageFlags::Customisation, option.colour);

    SetActive(m_colour_preview, isColour);
    SetTint(m_colour_preview, option.colour);
    SetActive(m_gloss_overlay_image, option.finish != PaintCategory::Matt);
    // A swatch is filled again for other options, so the overlays that don't match must be
    // switched off as well. The one for Special also takes the option's own colour.
    for (const auto& [finish, overlay] : m_finishOverlays) {
        SetActive(overlay, finish == option.finish);
        if (finish == PaintCategory::Special) SetTint(overlay, option.colour);
    }
}

void ShowPrice(const Ref<Amount>& amount, const CustomisationOption& option) {
    Currency::Type currency;
    // Price also fills in the currency, so it has to run before the currency is read.
    const int32_t price = option.Price(currency);
    SetActive(amount, price > 0);
    if (amount && price > 0) amount->Show(currency, price);
}

// ---------------------------------------------------------------- the list

void CustomisationScrollRect::Show(std::vector<CustomisationRow> rows, const std::string& selectedKey) {
    // Rows and key are stored before Fill, because Fill may put off its work and then needs them
    // in a later OnLateUpdate.
    m_rows = std::move(rows);
    m_selected_element_key = selectedKey;
    Fill();
}

void CustomisationScrollRect::OnLateUpdate() {
    if (m_isFillPending) Fill();
    VantorScrollRect::OnLateUpdate();
}

void CustomisationScrollRect::Fill() {
    // Without a viewport of some size there is nothing to lay the rows out in. The flag makes
    // OnLateUpdate try again until there is.
    m_isFillPending = ViewportLength() <= k_minViewportSize;
    if (m_isFillPending) return;
    SetItemCount(static_cast<int>(m_rows.size()));
    // A key that no row has gives -1, which becomes 0, so the list then starts at its top.
    Snap(static_cast<float>(std::max(RowOfKey(m_selected_element_key), 0)));
    RefreshContent();
}

void CustomisationScrollRect::SetSelectedElement(const std::string& key) {
    // Unlike Fill, this doesn't snap to the marked row.
    m_selected_element_key = key;
    RefreshContent();
}

int CustomisationScrollRect::RowOfKey(const std::string& key) const {
    // Headings have no option and can't match, but they count as rows: in a heading followed by
    // options A and B, the key of B gives 2.
    const auto row = std::ranges::find_if(
        m_rows, [&](const CustomisationRow& one) { return one.option && one.option->Key() == key; });
    return row == m_rows.end() ? -1 : static_cast<int>(row - m_rows.begin());
}

// ---------------------------------------------------------------- a row

const CustomisationRow* CustomisationScrollItem::Row() const {
    // The search includes inactive parents, so a row is also found while its list is hidden. The
    // pointer leads into the list's own vector and holds only until Show replaces the rows.
    const auto& rows = FindInParents<CustomisationScrollRect>(Inactive::Too)->Rows();
    return Index() >= 0 && Index() < std::ssize(rows) ? &rows[Index()] : nullptr;
}

void CustomisationScrollItem::OnIndexChanged(int index) {
    VantorScrollerItem::OnIndexChanged(index);
    const CustomisationRow* row = Row();
    if (!row) return;

    SetActive(m_item_element_container, row->option.has_value());
    SetActive(m_item_separator_container, !row->option);
    if (row->option)
        return ShowOption(
            *row->option,
            row->option->Key() == FindInParents<CustomisationScrollRect>(Inactive::Too)->SelectedKey());
    SetText(m_separatorText, Localise(m_separator_localisation_keys[row->heading]));
    SetSprite(m_separatorImage, m_separator_sprites[row->heading].Get());
}

void CustomisationScrollItem::ShowOption(const CustomisationOption& option, bool isSelected) {
    m_swatch->Show(option);
    SetText(m_nameText, ColourNameOf(option));
    const LocalisationKeys status = StatusOf(option);
    SetText(m_statusText, status == LocalisationKeys::None ? "" : Localise(status));
    ShowPrice(m_price, option);
    SetActive(m_lock, !option.isEquipable);

    // At most one of these three marks shows. Selection comes first, and whether the option can be
    // equipped chooses its mark; the unequipped mark is left for options neither selected nor
    // owned.
    SetActive(m_select_image, isSelected && option.isEquipable);
    SetActive(m_unpurchasable_overlay_image, isSelected && !option.isEquipable);
    SetActive(m_unequipped_image, !isSelected && option.isUnequipped && !option.isOwned);
}

void CustomisationScrollItem::OnClicked() {
    const Ref<CustomisationScrollRect> list = FindInParents<CustomisationScrollRect>();
    // The row is looked up at the click, since the item's index may have changed since it was
    // made. Headings do nothing.
    if (const CustomisationRow* row = Row(); row && row->option && list->SelectAction)
        list->SelectAction(*row->option);
}

}  // namespace torvex::game
