#include "generator/tracks/place.h"

namespace torvex::generator {
namespace {

std::vector<Vector3> ReadColours(const Description& from) {
    std::vector<Vector3> colours;
    for (const Description& colour : from) colours.push_back(colour.Triple());
    return colours;
}

std::map<std::string, Vector3> ReadNamedColours(const Description& from) {
    std::map<std::string, Vector3> colours;
    for (const std::string& name : from.Names()) colours[name] = from[name].Triple();
    return colours;
}

Place::Cover ReadCover(const Description& from, const char* surface) {
    return {from.Text("surface", surface), from.Number("size", 5), from.Triple("low", Vector3(0.1f)),
            from.Triple("high", Vector3(0.3f))};
}

Place::Side ReadSide(const Description& from) {
    Place::Side side;
    side.shape = from.Drawn("shape", 0);
    side.ground = from.Text("ground", "RoadRunOff");
    if (side.ground != "RoadRunOff" && side.ground != "BeachRunOff" && side.ground != "MudRunOff")
        from["ground"].Refuse("ground is RoadRunOff, BeachRunOff or MudRunOff");
    side.edge = from.Text("edge", "");
    side.houses = from.Text("houses", "");
    side.back = from.Number("back", 3.2f);
    side.uneven = from.Number("uneven", 0.6f);
    side.gap = from.Number("gap", 0);
    for (const Description& row : from["rows"])
        side.rows.push_back({row.Item(0).Text(), row.Number(1), row.Number(2), row.Number(3, 0)});
    return side;
}

Place::Houses ReadHouses(const Description& from) {
    Place::Houses houses;
    houses.floorsLeast = int(from.Number("floorsLeast", 1));
    houses.floorsMost = int(from.Number("floorsMost", 3));
    if (houses.floorsMost < houses.floorsLeast) from.Refuse("houses have fewer floors at most than at least");
    if (const Description width = from["width"]) houses.width = {width.Number(0), width.Number(1)};
    houses.storey = from.Number("storey", houses.storey);
    houses.pitch = from.Number("pitch", houses.pitch);
    houses.spacing = from.Number("spacing", houses.spacing);
    houses.balconies = from.Number("balconies", houses.balconies);
    houses.shops = from.Number("shops", houses.shops);
    houses.isRow = from.Flag("row");
    houses.wall = from.Text("wall", houses.wall);
    houses.roof = from.Text("roof", houses.roof);
    houses.walls = ReadColours(from["walls"]);
    houses.trims = ReadColours(from["trims"]);
    houses.tiles = ReadColours(from["tiles"]);
    houses.shutters = ReadColours(from["shutters"]);
    houses.awnings = ReadColours(from["awnings"]);
    return houses;
}

Place::Plants ReadPlants(const Description& from, const Place& place) {
    Place::Plants plants;
    plants.kind = from.Text("kind", "");
    plants.every = from.Number("every", plants.every);
    if (plants.every < 1) from.Refuse("plants stand at least 1 m apart");
    plants.from = from.Number("from", plants.from);
    plants.to = from.Number("to", plants.to);
    plants.share = from.Number("share", plants.share);
    plants.clump = from.Number("clump", plants.clump);
    plants.steep = from.Number("steep", plants.steep);
    plants.rocky = from.Number("rocky", 0);
    plants.low = from.Number("low", place.HasWater() ? place.water + 1.5f : plants.low);
    plants.high = from.Number("high", plants.high);
    plants.small = from.Number("small", plants.small);
    plants.large = from.Number("large", plants.large);
    plants.sink = from.Number("sink", 0);
    if (const Description tint = from["tint"]) plants.tint = tint.Triple();
    return plants;
}

}  // namespace

Place ReadPlace(const Description& from) {
    Place place;
    const Description land = from["land"];
    place.water = land.Number("water", place.water);
    place.verge = land.Number("verge", place.verge);
    place.bumps = land.Number("bumps", place.bumps);
    place.shore = land.Number("shore", place.shore);
    place.ridge = land.Number("ridge", place.ridge);
    place.ridgeScale = land.Number("ridgeScale", place.ridgeScale);
    place.ridgeFrom = land.Number("ridgeFrom", place.ridgeFrom);
    place.islands = land.Number("islands", place.islands);
    place.rockFrom = land.Number("rockFrom", place.rockFrom);
    place.rockTo = land.Number("rockTo", place.rockTo);
    place.size = land.Number("size", place.size);
    const Description sides = land["sides"];
    for (const std::string& name : sides.Names()) place.sides[name] = ReadSide(sides[name]);

    const Description ground = from["ground"];
    place.grown = ReadCover(ground["grown"], "grass");
    place.bare = ReadCover(ground["bare"], "earth");
    place.beach = ReadCover(ground["shore"], "sand");
    place.rock = ReadCover(ground["rock"], "rock");

    const Description road = from["road"];
    Place::Road& look = place.road;
    look.surface = road.Text("surface", look.surface);
    look.size = road.Number("size", look.size);
    look.lines = road.Number("lines", look.lines);
    look.kerbs = road.Flag("kerbs");
    look.kerbRadius = road.Number("kerbRadius", look.kerbRadius);
    look.low = road.Triple("low", look.low);
    look.high = road.Triple("high", look.high);
    look.edgeLine = road.Triple("edgeLine", look.edgeLine);
    look.middleLine = road.Triple("middleLine", look.middleLine);
    look.kerbOne = road.Triple("kerbOne", look.kerbOne);
    look.kerbTwo = road.Triple("kerbTwo", look.kerbTwo);

    const Description houses = from["houses"];
    for (const std::string& name : houses.Names()) place.houses[name] = ReadHouses(houses[name]);
    for (const Description& plants : from["plants"]) place.plants.push_back(ReadPlants(plants, place));
    place.blossom = from.Triple("blossom", place.blossom);
    place.sea.shallow = from["sea"].Triple("shallow", place.sea.shallow);
    place.sea.deep = from["sea"].Triple("deep", place.sea.deep);
    place.sea.foam = from["sea"].Triple("foam", place.sea.foam);
    place.edgeColours = ReadNamedColours(from["edges"]);
    place.thingColours = ReadNamedColours(from["things"]);

    for (const auto& [name, side] : place.sides)
        if (!side.houses.empty() && !place.houses.contains(side.houses))
            sides[name].Refuse("there are no houses called " + side.houses);
    return place;
}

}  // namespace torvex::generator
