// A list of texts of which one can be chosen.
#pragma once

#include "engine/uikit/lists/scroll_rect.h"

namespace torvex {

class StringSelectScrollItem : public VantorScrollerItem {
    REGISTERED(StringSelectScrollItem)
public:
    void Init(const List<std::string>& strings) { m_strings = strings; }
    const List<std::string>& Strings() const { return m_strings; }  // tells a listener whose item this is
    std::string Label() const { return TextAt(Index()); }

    void OnClicked();  // routes StringSelectScrollItemSelected with the item
    void Select(bool isSelected, bool fromScrollRect) override;

protected:
    void OnIndexChanged(int index) override;

private:
    std::string TextAt(int index) const;

    Ref<torvex::Label> m_label;
    Ref<Graphic> m_highlight;
    List<std::string> m_strings;
};

class StringSelectScrollRect : public VantorScrollRect {
    REGISTERED(StringSelectScrollRect)
public:
    void Init(const List<std::string>& strings, int selectedIndex);

protected:
    void OnItemInstantiated(const Ref<VantorScrollerItem>& item) override;

private:
    List<std::string> m_strings;
};

}  // namespace torvex
