// Precompiled for the backend: what nearly all of its rules and routes work with.
#pragma once

#include "backend/economy.h"
#include "backend/routes.h"
#include "core/format.h"
#include "core/precompiled.h"
