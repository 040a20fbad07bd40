// Milliseconds that the program's threads have worked: the game's own, the renderer's, and all that fill pixels.
#pragma once

#include <filesystem>
#include <fstream>
#include <string>

namespace torvex {

// Its id, by how its name begins; 0 when there is none.
inline int FindThread(const std::string& begin) {
    for (const auto& thread : std::filesystem::directory_iterator("/proc/self/task")) {
        std::string name;
        std::ifstream(thread.path() / "comm") >> name;
        if (name.starts_with(begin)) return std::stoi(thread.path().filename());
    }
    return 0;
}

struct ThreadTimes {
    double own = 0, renderer = 0, pixels = 0;

    static ThreadTimes SoFar() {
        ThreadTimes times;
        for (const auto& thread : std::filesystem::directory_iterator("/proc/self/task")) {
            std::string name;
            double time = 0;  // nanoseconds
            std::ifstream(thread.path() / "comm") >> name;
            std::ifstream(thread.path() / "schedstat") >> time;
            (name.starts_with("FEngine")    ? times.renderer
             : name.starts_with("llvmpipe") ? times.pixels
                                            : times.own) += time * 1e-6;
        }
        return times;
    }
    ThreadTimes& operator+=(const ThreadTimes& more) {
        return *this = {own + more.own, renderer + more.renderer, pixels + more.pixels};
    }
    ThreadTimes operator-(const ThreadTimes& before) const {
        return {own - before.own, renderer - before.renderer, pixels - before.pixels};
    }
};

}  // namespace torvex
