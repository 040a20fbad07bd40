// The headers that ordinary game code needs. Every file of the layers above gets them precompiled.
#pragma once

#include "core/debug.h"
#include "core/random.h"
#include "core/registry.h"
#include "core/sort.h"
#include "engine/app/clock.h"
#include "engine/object/event_subscriber.h"
#include "engine/object/scene.h"
