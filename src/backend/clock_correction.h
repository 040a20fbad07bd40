// What a player has stored while the server's clock was ahead. It would keep races, gifts and adverts closed for as long
// as the clock was wrong.
#pragma once

#include "backend/call.h"

namespace torvex::backend {

// Once, at the first request after the clock was set back. A start that lies in the future counts as now, and a wait
// keeps the time that was left of it. Does nothing as long as time goes on.
void CorrectStoredTimes(Call& call);

}  // namespace torvex::backend
