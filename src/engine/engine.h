// All that ordinary game code needs. Every file of the layers above gets it as a precompiled header.
#pragma once

#include "core/log.h"
#include "core/registry.h"
#include "engine/app/clock.h"
#include "engine/object/scene.h"
