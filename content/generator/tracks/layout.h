// The drawing of one track: where its road goes, what lies beside it, and what a race finds on it.
#pragma once

#include "generator/description.h"

namespace torvex::generator {

struct Layout {
    std::string name, place;
    bool isClosed = false;

    // Corners of the drawn line. The road follows it and rounds each corner.
    struct Corner {
        Vector2 at{0};
        float height = 0, radius = 60, width = 11;
    };
    std::vector<Corner> road;
    float camber = 5;  // degrees in the tightest bends

    // All distances below are metres along the road.
    struct Land {
        float from = 0;
        std::string side[2];  // left and right
    };
    std::vector<Land> land;
    struct Jump {
        float lip = 0, ramp = 0, height = 0;
    };
    std::vector<Jump> jumps;
    struct Bridge {
        float from = 0, to = 0, depth = 0;  // metres of air below it
    };
    std::vector<Bridge> bridges;
    // Carves its bed through the land, down to the place's water.
    struct River {
        float width = 30;
        std::vector<Vector2> course;
        float DistanceTo(const Vector2& p) const;  // metres from its middle
    };
    std::vector<River> rivers;
    struct Piece {
        std::string kind;
        float at = 0, aside = 0, turn = 0, size = 1, spread = 30;
        int count = 1;
        std::optional<float> height;  // above the sea; the land's when missing
    };
    std::vector<Piece> pieces;

    float start = 60, finish = 0;  // the front of the grid, and the line
    struct Stretch {
        float from = 0, to = 0;
    };
    std::vector<Stretch> drifts;  // bends to slide through
    std::vector<Stretch> sand;    // where the road is the beach itself
    std::vector<float> boosts;    // where computer drivers may use their boost
    std::vector<float> crowds;    // where people gather, besides start and finish
    int laps = 1;

    const Land& LandAt(float distance) const;

    // Refuses what can't be driven; says which line of the file is wrong.
    static Layout Read(const Description& from, const std::string& name);
};

}  // namespace torvex::generator
