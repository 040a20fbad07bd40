// The rules of a landscape: what lies beside its roads, what grows and stands there, how ground and sky look.
// All tracks of a place share them. Colours are linear, lengths metres.
#pragma once

#include "generator/tracks/kit.h"

namespace torvex::generator {

struct Place {
    // What the land beside a road can be: a cliff, a beach, a street.
    struct Side {
        Line shape;          // height above the road by distance from its edge
        std::string ground;  // layer of the run-off: RoadRunOff, BeachRunOff, MudRunOff
        std::string edge;    // one of its kits' edges; empty: the land alone holds cars back
        std::string houses;  // their style, where a street runs; empty: none
        float back = 0, uneven = 0,
              gap = 0;    // from the road to the houses, how much that varies, between them
        float paved = 0;  // metres from the road in which nothing grows
        struct Row {
            std::string kind;
            float every = 0, out = 0, turn = 0;  // turn: how much they vary, in radians
        };
        std::vector<Row> rows;  // things along the road, such as lamps
    };
    std::map<std::string, Side> sides;

    float water = -999;  // height of the sea or lake; below -900: none
    float verge = 2.5f;  // width of the bare strip beside the road
    float bumps = 3, shore = 2.5f;
    float ridge = 200, ridgeScale = 700, ridgeFrom = 250;  // mountains: height, width, distance from the road
    bool hasMesas = false;                                 // mountains with flat tops
    float islands = 0;
    float snow = 1e9f;  // height from which the shore's cover lies on everything that isn't steep
    float barren = 0;   // 0 to 1: how much more of the open land is bare
    float rockFrom = 34, rockTo = 46;  // degrees of slope where grass gives way to rock
    float size = 4096;                 // of all land
    bool hasPumpkins = false;          // beside its roads
    bool hasHalloween = false;         // its events are dressed up in that season

    struct Cover {
        std::string surface;
        float size = 5;
        Vector3 low{0.1f}, high{0.3f};
    };
    Cover grown, bare, beach, rock;

    struct Road {
        std::string surface = "asphalt";
        std::string floor = "Road";  // layer: Road, Mud, DeepMud, Beach
        float pace = 1;              // of the speed that asphalt allows in a bend
        float wet = 0;
        float treads = 0;  // metres from one step to the next; 0: it has none
        float boards = 0;  // width of the boards that lie across it; 0: none do
        float size = 3, lines = 1, kerbRadius = 110;
        Vector3 low{0.035f}, high{0.13f}, edgeLine{0.75f}, middleLine{0.75f};
        bool kerbs = false;
        Vector3 kerbOne{0.62f, 0.035f, 0.02f}, kerbTwo{0.78f};
    };
    std::map<std::string, Road> roads;  // "road" is the usual one; "sand" is the beach itself

    struct Houses {
        int floorsLeast = 1, floorsMost = 3;
        Vector2 width{7, 11};
        float storey = 3, pitch = 0.42f, spacing = 2.7f, balconies = 0.2f, shops = 0.5f;
        bool isRow = false;  // wall to wall: no windows at the sides
        std::string wall = "plaster", roof = "tiles";
        std::vector<Vector3> walls, trims, tiles, shutters, awnings;
    };
    std::map<std::string, Houses> houses;

    struct Plants {
        std::string kind;
        float every = 12, from = 4,
              to = 120;  // one in each square of this size, between two distances from the road
        float share = 0.5f, clump = 45;  // of the squares that are planted; size of the clumps
        float steep = 35, rocky = 0;     // degrees of slope: at most, at least
        float low = -1e9f, high = 1e9f;  // heights
        float small = 0.8f, large = 1.25f, sink = 0;
        std::optional<Vector3> tint;
        std::vector<std::string> beside;  // the sides that it grows on; none: all
        bool isLined = false;             // in rows that follow the road
    };
    std::vector<Plants> plants;
    Vector3 blossom{0.8f, 0.05f, 0.25f};

    struct Sea {
        Vector3 shallow{0.05f, 0.30f, 0.30f}, deep{0.005f, 0.045f, 0.10f}, foam{0.8f};
    } sea;
    std::map<std::string, Vector3> thingColours;       // by kind
    std::map<std::string, std::vector<Model>> things;  // of its kits, each in one kind or several
    std::map<std::string, Edge> edges;

    bool HasWater() const { return water > -900; }
};

Place ReadPlace(const std::string& path);
// A place's file, those that it is like, and its kits.
std::vector<std::string> FilesOfPlace(const std::string& path);

}  // namespace torvex::generator
