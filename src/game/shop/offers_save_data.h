// Which offers the player was shown already, across runs of the game.
#pragma once

#include "game/data/wire/offers.h"

namespace torvex::game {

class OffersSaveData {
public:
    const std::vector<Guid>& OffersShown() const { return m_offersShown; }
    bool IsOffersShown(const Guid& offerId) const;
    void AddOfferShown(const Guid& offerId);
    void RemoveOfferShown(const Guid& offerId);

    // Forgets offers that aren't available any more, and saves what has changed. Without a list it forgets none.
    void CheckSavedData(const std::string& filePath, const List<Shared<Offer>>& availableOffers);
    bool Save(const std::string& filePath) const;  // false when it can't be written
    // Empty without a readable file; the player then sees his offers once more.
    static OffersSaveData LoadDataFile(const std::string& filePath);
    static void DestroyDataFile(const std::string& filePath);

private:
    std::vector<Guid> m_offersShown;
    bool m_dirty = false;  // changed since the last save
};

}  // namespace torvex::game
