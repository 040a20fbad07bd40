/*
 * Translates between currency types, their names and the server's keys for them through one small
 * table, which the lookups scan from the top. What has no row, None among them, comes back as an
 * empty text or as None.
 */
#include "game/data/enums.h"

namespace torvex::game {
namespace {

constexpr std::pair<Currency::Type, const char*> kCurrencyServerNames[] = {
    {Currency::Type::Cash, "hardCurrency2"},
    {Currency::Type::Gold, "hardCurrency1"},
    {Currency::Type::CustomisationCredits, "customisationCredits"},
    {Currency::Type::GoldKey, "goldKeys"},
    {Currency::Type::SilverKey, "silverKeys"},
    {Currency::Type::BronzeKey, "bronzeKeys"},
    {Currency::Type::ResourceKey, "hardCurrency3"},
    {Currency::Type::FusionKey, "softCurrency1"}};

}  // namespace

std::string Currency::GetCurrencyServerName(Type type) {
    for (const auto& [currency, name] : kCurrencyServerNames)
        if (currency == type) return name;
    return "";
}

std::string Currency::GetCurrencyServerName(std::string_view typeName) {
    // An unknown name becomes None on the way, and None has no row, so the result is an empty
    // text.
    return GetCurrencyServerName(GetCurrencyType(typeName));
}

Currency::Type Currency::GetCurrencyType(std::string_view typeName) {
    for (const auto& [currency, name] : kCurrencyServerNames)
        if (NameOf(currency) == typeName) return currency;
    return Type::None;
}

Currency::Type Currency::TryGetCurrencyBasedOnServerName(std::string_view serverName) {
    // This compares characters, not pointers, since serverName is a string_view.
    for (const auto& [currency, name] : kCurrencyServerNames)
        if (name == serverName) return currency;
    return Type::None;
}

}  // namespace torvex::game
