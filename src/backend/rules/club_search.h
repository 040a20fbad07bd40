// Which clubs a search finds, and in which order.
#pragma once

#include "backend/clubs.h"
#include "game/data/api/clubs.h"

namespace torvex::backend {

// Throws FormatError for a clause that asks for something else than clubs have.
std::vector<Shared<game::TXClub>> FindClubs(const ClubBoard& board, const game::SearchClubsRequest& request,
                                            int32_t mostMembers);

}  // namespace torvex::backend
