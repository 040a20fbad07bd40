// Precompiled for the layers that know no engine: core, the shared game data and the backend.
#pragma once

#include "core/debug.h"
#include "core/json.h"
#include "core/registry.h"
