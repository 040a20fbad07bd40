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
    // Or straights and bends one after the other, from the origin along z.
    struct Leg {
        float length = 0, turn = 0;  // metres on the map; radians to the right
        float width = 11;
        std::optional<float> height;  // at its end; else on the way to the next one that has one
        std::optional<float> bank;    // degrees, on top of the camber
        bool isFord = false;          // it dips into a stream
    };
    std::vector<Leg> legs;
    float height = 0;  // where the first leg begins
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
    // Water at a height of its own. The road is its shore, unless it leads over its middle.
    struct Lake {
        float at = 0, aside = 0;  // of its middle
        Vector2 half{100};        // along the road there, and across
        float below = 3;          // its surface, under that of the road
        bool IsFord() const { return below < 0; }
    };
    std::vector<Lake> lakes;
    struct Surface {
        float from = 0;
        std::string name;  // one of the place's roads
    };
    std::vector<Surface> surfaces;
    struct Piece {
        std::string kind, effect;  // a thing, or the template of spray, smoke or confetti
        std::string plays;         // an animator that moves the thing
        float at = 0, aside = 0, turn = 0, size = 1, spread = 30;
        int count = 1;
        std::optional<float> height;  // above the sea; the land's when missing
        int line = 0;                 // in the layout's file
    };
    std::vector<Piece> pieces;

    float start = 60, finish = 0;  // the front of the grid, and the line
    struct Stretch {
        float from = 0, to = 0;
    };
    std::vector<Stretch> drifts;  // bends to slide through
    std::vector<float> boosts;    // where computer drivers may use their boost
    std::vector<float> lessons;   // where a new player is shown what comes next
    std::vector<float> crowds;    // where people gather, besides start and finish
    int laps = 1;
    std::string smash;                 // what smash races are full of; empty: none is run here
    std::vector<float> waits;          // where a rival stands beside the road until the player comes near
    std::optional<float> moment;       // what a player remembers comes into view here
    bool opensWithMoment = false;      // and the race's first shot shows it
    std::string dayLight, nightLight;  // environments instead of the scenes' own
    std::string weather;               // a template that goes with the camera in such a light
    bool needsHeadlights = false;

    const Land& LandAt(float distance) const;
    std::string SurfaceAt(float distance) const;

    // Refuses what can't be driven; says which line of the file is wrong.
    static Layout Read(const Description& from, const std::string& name);
};

Layout::Piece ReadPiece(const Description& from);
// The legs under "course", with all that they say about their part of the road. Straights stretch alike until the
// race has its length and a circuit meets its start.
void ReadCourse(const Description& from, Layout& layout);

}  // namespace torvex::generator
