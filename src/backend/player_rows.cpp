/*
 * Clears or rewinds what is stored of one player, table by table. Both functions save his own row
 * first and then work through the rows that carry his id. RestorePlayer reads from the copy and
 * writes to the live store, and it treats the tables differently: items and races are replaced,
 * results are cut off at a time, and purchases are compared one by one.
 */
#include "backend/player_rows.h"

#include "platform/data/store_records.h"

namespace torvex::backend {

void DeletePlayer(Store& store, Clubs& clubs, const Guid& player, DateTime now) {
    // Membership is ended through Clubs, as none of the statements below touches it.
    if (clubs.ClubOf(player).IsValid()) clubs.Leave(player, now);
    Player{.id = player, .state = PlayerState::Deleted}.Save(store);
    // Each statement has exactly one placeholder, which the loop fills with his id. Purchases are
    // kept and only lose their link to him, once as receiver and once as buyer.
    for (const char* sql : {"DELETE FROM device WHERE player = ?", "DELETE FROM link WHERE player = ?",
                            "DELETE FROM item WHERE player = ?", "DELETE FROM race WHERE player = ?",
                            "DELETE FROM result WHERE player = ?", "DELETE FROM ledger WHERE player = ?",
                            "DELETE FROM ghost WHERE player = ?", "DELETE FROM entrant WHERE player = ?",
                            "UPDATE purchase SET player = NULL, answer = NULL WHERE player = ?",
                            "UPDATE purchase SET buyer = NULL WHERE buyer = ?"})
        store.Do(sql, player);
}

void RestorePlayer(Store& store, Store& copy, const Guid& id, DateTime copied) {
    const Player missing{.id = id, .state = PlayerState::Unreadable};
    Player player = Player::Load(copy, id).value_or(missing);
    const DateTime lastSeen = player.data->lastSeen.value_or(DateTime());
    player.data->restoredFrom = copied;
    // Saving comes before the first DELETE, so if it throws, his items and races are still there.
    player.Save(store);

    store.Do("DELETE FROM item WHERE player = ?", id);
    copy.Each(
        "SELECT kind, id, data FROM item WHERE player = ?",
        [&](const Row& row) {
            store.Do("INSERT INTO item (player, kind, id, data) VALUES (?, ?, ?, ?)", id, row.Text(0),
                     row.Text(1), row.Text(2));
        },
        id);
    store.Do("DELETE FROM race WHERE player = ?", id);
    copy.Each(
        "SELECT token, kind, started, data, uptime FROM race WHERE player = ?",
        [&](const Row& row) {
            store.Do(
                "INSERT INTO race (player, token, kind, started, data, uptime) VALUES (?, ?, ?, ?, ?, ?)", id,
                row.Text(0), row.Number(1), row.Number(2), row.Text(3), row.Real(4));
        },
        id);
    // Results aren't copied. If he was last seen at 10:00 in the copy, one of 10:00 stays and one
    // of 10:05 goes.
    store.Do("DELETE FROM result WHERE player = ? AND time > ?", id, lastSeen.Ticks());

    // What he has paid for since then is handed over once more.
    std::vector<std::string> credited;
    // The ids are gathered first, because the update below clears the very column by which this
    // query selects.
    store.Each(
        "SELECT id FROM purchase WHERE player = ?", [&](const Row& row) { credited.push_back(row.Text(0)); },
        id);
    // A purchase that the copy already has under his id stays as it is. Any other returns to Sold
    // without a player.
    for (const std::string& purchase : credited)
        if (!copy.One(
                "SELECT 1 FROM purchase WHERE id = ? AND player = ?", [](const Row&) {}, purchase, id))
            store.Do("UPDATE purchase SET state = ?, player = NULL, answer = NULL WHERE id = ?",
                     static_cast<int>(game::PurchaseState::Sold), purchase);
}

}  // namespace torvex::backend
