// A wrong cell of the sheets is found when the backend starts, and not by players weeks later.
#pragma once

#include "backend/call.h"

namespace torvex::backend {

// Looks at the cells, and makes once what syncs and registrations are made of. Throws Error with the sheet, row and cell
// that is wrong. The call has no player.
void CheckTables(Call& call);

}  // namespace torvex::backend
