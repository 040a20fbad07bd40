/*
 * Keeps the ids of shown offers in memory and in a small text file. Adding or removing an id
 * changes the list and marks it dirty; CheckSavedData later drops stale ids and writes the file if
 * anything has changed. Loading is all or nothing: one bad line rejects the whole file and leaves
 * the list empty.
 */
#include "game/shop/offers_save_data.h"

#include <filesystem>

#include "core/files.h"
#include "core/text.h"

namespace torvex::game {
namespace {

// Lines: the version, the number of ids, the ids.
constexpr const char* kVersion = "1";

std::optional<std::vector<Guid>> ParseIds(const std::string& text) {
    const std::vector<std::string> lines = Split(text, '\n');
    // The count guards against a truncated file. Two ids make four lines, so the second line must
    // read "2"; an empty list is "1" and "0", which is valid.
    if (lines.size() < 2 || lines[0] != kVersion || lines[1] != std::to_string(lines.size() - 2)) return {};
    std::vector<Guid> ids;
    for (size_t i = 2; i < lines.size(); ++i) {
        const std::optional<Guid> id = Guid::Parse(lines[i]);
        if (!id) return {};
        ids.push_back(*id);
    }
    return ids;
}

}  // namespace

bool OffersSaveData::IsOffersShown(const Guid& offerId) const {
    return std::ranges::find(m_offersShown, offerId) != m_offersShown.end();
}

void OffersSaveData::AddOfferShown(const Guid& offerId) {
    m_offersShown.push_back(offerId);
    m_dirty = true;
}

void OffersSaveData::RemoveOfferShown(const Guid& offerId) {
    std::erase(m_offersShown, offerId);
    m_dirty = true;
}

void OffersSaveData::CheckSavedData(const std::string& filePath, const List<Shared<Offer>>& availableOffers) {
    const auto isGone = [&](const Guid& id) {
        return std::ranges::none_of(availableOffers, [&](const auto& offer) { return offer->id == id; });
    };
    // A list that exists but is empty is an answer too: every id is then gone and gets erased.
    if (availableOffers.Exists() && std::erase_if(m_offersShown, isGone) > 0) m_dirty = true;
    if (std::exchange(m_dirty, false)) Save(filePath);
}

bool OffersSaveData::Save(const std::string& filePath) const {
    std::string text = Format("{0}\n{1}", kVersion, m_offersShown.size());
    for (const Guid& id : m_offersShown) text += "\n" + id.ToString();
    return ReplaceFile(filePath, text);
}

OffersSaveData OffersSaveData::LoadDataFile(const std::string& filePath) {
    OffersSaveData data;
    const std::optional<std::string> text = ReadFile(filePath);
    if (!text) return data;
    if (auto ids = ParseIds(*text))
        data.m_offersShown = std::move(*ids);
    else
        Debug::LogWarning("{0} lists no offers in a form that is known; all of them count as new.", filePath);
    return data;
}

void OffersSaveData::DestroyDataFile(const std::string& filePath) {
    std::error_code missing;
    // With the error code, a file that doesn't exist raises no exception.
    std::filesystem::remove(filePath, missing);
}

}  // namespace torvex::game
