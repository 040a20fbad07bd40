/*
 * Registers the members of ColorDto under keys that match their names.
 */
#include "game/data/wire/values.h"

namespace torvex::game {

DESCRIBE(ColorDto, Record) { KEYS("r", r, "g", g, "b", b, "a", a); }

}  // namespace torvex::game
