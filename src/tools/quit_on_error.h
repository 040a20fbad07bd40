// Start(QuitOnError(DriveAll())): a tool that throws ends the program with 1, or a script would wait for it for ever.
#pragma once

#include "engine/app/app.h"

namespace torvex::game {

inline Routine QuitOnError(Routine work) {
    try {
        co_await work;
    } catch (const std::exception& error) {
        Debug::LogException(error, "so the tool ends");
        App::Quit(1);
    }
}

}  // namespace torvex::game
