// Precompiled for the game layer: headers that most of its files need. A change to one of them rebuilds the game,
// the screens and the tests.
#pragma once

#include "engine/engine.h"
#include "engine/physics/collider.h"
#include "engine/render/material.h"
#include "engine/render/mesh.h"
#include "game/base/game.h"
#include "game/data/cars/car_data.h"
#include "game/data/races/race_database.h"
#include "game/data/races/race_event_data.h"
