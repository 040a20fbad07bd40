/*
 * Reads colours from sheet text and answers the shop's questions about a record. GetCost and
 * ExcludeFromStore build on the virtual getters of SheetRecord, so a kind of record changes their
 * results by overriding those. HashOf gives the number under which SheetTable files a key and
 * looks it up again.
 */
#include "game/data/looks/sheet_table.h"

namespace torvex::game {

Colour SheetColourField::Parse(std::string_view text) {
    if (text.size() != 8) return Colour::kWhite;
    return {ParseHexByte(text, 0), ParseHexByte(text, 2), ParseHexByte(text, 4), ParseHexByte(text, 6)};
}

float SheetColourField::ParseHexByte(std::string_view text, size_t at) {
    if (at + 2 > text.size()) return 0;
    // "80" gives 8 * 16 + 0 = 128, and 128 / 255 is about 0.5.
    return static_cast<float>(ParseHexChar(text[at]) * 16 + ParseHexChar(text[at + 1])) / 255;
}

int SheetColourField::ParseHexChar(char c) {
    if (c >= '0' && c <= '9') return c - '0';
    if (c >= 'a' && c <= 'f') return c - 'a' + 10;
    if (c >= 'A' && c <= 'F') return c - 'A' + 10;
    return 0;
}

const std::string& SheetRecord::CustomisationSet() const {
    // Static, because the caller gets a reference that must outlive the call. SheetTable counts an
    // empty name as no set.
    static const std::string none;
    return none;
}

int32_t SheetRecord::GetCost(Currency::Type& currency) const {
    const std::pair<Currency::Type, int32_t> prices[] = {
        {Currency::Type::Cash, CashCost()},
        {Currency::Type::Gold, GoldCost()},
        {Currency::Type::CustomisationCredits, CustomisationCreditsCost()}};
    for (const auto& [kind, price] : prices) {
        // Written before the price is tested, so it needs the reset to None below when no price is
        // above 0.
        currency = kind;
        if (price > 0) return price;
    }
    currency = Currency::Type::None;
    return 0;
}

bool SheetRecord::ExcludeFromStore() const {
    return !Approved() || !VisibleInStore() ||
           (!Purchasable() && Availability() == UnpurchasableShopItemAvailability::None);
}

// FNV-1a: the same wherever and whenever it is computed.
uint32_t SheetTableBase::HashOf(std::string_view key) {
    uint32_t hash = 2166136261u;
    // Without the cast a signed char above 127 would be sign-extended and change the hash between
    // platforms.
    for (const char c : key) hash = (hash ^ static_cast<uint8_t>(c)) * 16777619u;
    return hash;
}

}  // namespace torvex::game
