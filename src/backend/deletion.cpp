/*
 * Ends an account: the player leaves his club, his record is overwritten as deleted, and his rows
 * elsewhere are removed or detached.
 */
#include "backend/deletion.h"

namespace torvex::backend {

void DeletePlayer(Store& store, Clubs& clubs, const Guid& player, DateTime now) {
    // Goes through Leave, so that ended seasons are stored first and an owned club finds an heir.
    if (clubs.ClubOf(player).IsValid()) clubs.Leave(player, now);
    Player{.id = player, .state = PlayerState::Deleted}.Save(store);
    // Purchases stay as rows and only lose their link to the player.
    for (const char* sql :
         {"DELETE FROM device WHERE player = ?", "DELETE FROM link WHERE player = ?",
          "DELETE FROM item WHERE player = ?", "DELETE FROM race WHERE player = ?",
          "DELETE FROM result WHERE player = ?", "DELETE FROM ledger WHERE player = ?",
          "DELETE FROM ghost WHERE player = ?", "DELETE FROM entrant WHERE player = ?",
          "UPDATE purchase SET player = NULL, answer = NULL WHERE player = ?",
          "UPDATE purchase SET buyer = NULL WHERE buyer = ?", "UPDATE player SET seed = x'' WHERE id = ?"})
        store.Do(sql, player);
}

}  // namespace torvex::backend
