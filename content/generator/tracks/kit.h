// What a place is built from, as content/kits describes it: things put together from simple bodies, and the edges
// that run along its roads. content/kits/README.md lists the keys.
#pragma once

#include "generator/description.h"
#include "generator/tracks/model.h"

namespace torvex::generator {

// A wall, a hedge, the face of a cliff, one half of a tunnel.
struct Edge {
    struct Band {
        std::string slot;
        Vector4 colour{1};
        // Metres from the road's edge outwards and above the road; the outside lies to the left when walking along
        // it. No point lies beyond the road's middle.
        std::vector<Vector2> profile;
        float rough = 0;  // metres by which rock strays from the profile
    };
    std::vector<Band> bands;
    float holds = 0;   // metres from the road's edge to the face that a car meets; 0: it holds nobody
    std::string post;  // a thing that stands on the road's edge, again and again, and looks inwards
    float every = 0;
    std::string span;       // a thing that hangs from each post to the next; its own x runs from 0 to 1 there
    float spanOut = 0;      // metres from the road's edge to the middle of it
    float light = 1;        // what reaches the road
    bool carries = false;   // a bridge needs no arches
    bool tapers = false;    // it rises from the ground and sinks back into it
    bool isTunnel = false;  // the first two bands are its inside and its outside

    float Behind() const;  // metres from the road's edge to where somebody can stand behind it
    // Tyres at the end of a run-off: who watches stands behind them, and not beside the road.
    bool IsFarOff() const { return holds > 3; }
};

struct Place;
void ReadKit(const Description& from, Place& place);

}  // namespace torvex::generator
