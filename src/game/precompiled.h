// Precompiled for the game layer: headers that most of its files need. A change to one of them rebuilds the game,
// the screens and the tests.
#pragma once

#include "engine/engine.h"
#include "game/base/game.h"
#include "game/data/cars/car_data.h"
#include "game/data/races/race_event_data.h"
#include "game/data/wire/user_car.h"
