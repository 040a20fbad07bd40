/*
 * Reads the description of a landscape into a Place, together with the kits it names. Names that
 * refer to other entries are checked while reading, so the order in ReadPlace counts: houses and
 * kits come before the sides that use them, and sides and water before the plants. What a
 * description leaves out mostly keeps the default of the struct. A wrong name or range is refused
 * at the entry that holds it.
 */
#include "generator/tracks/place.h"

#include <filesystem>

#include "generator/tracks/things.h"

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

// The surface passed in is the default, as each of the four covers has its own.
Place::Cover ReadCover(const Description& from, const char* surface) {
    return {from.Text("surface", surface), from.Number("size", 5), from.Triple("low", Vector3(0.1f)),
            from.Triple("high", Vector3(0.3f))};
}

// IsThing looks into the place, so its kits have to be read before anything that names a kind.
std::string ReadKind(const Description& from, const Place& place) {
    if (!IsThing(from.Text(), place))
        from.Refuse("nothing that stands beside a road is called " + from.Text());
    return from.Text();
}

Place::Road ReadRoad(const Description& from) {
    Place::Road road;
    road.surface = from.Text("surface", road.surface);
    road.floor = from.Text("floor", road.floor);
    // The floor is the name of a layer, so only these four are let through; a road that names none
    // keeps "Road".
    if (road.floor != "Road" && road.floor != "Mud" && road.floor != "DeepMud" && road.floor != "Beach")
        from["floor"].Refuse("a floor is Road, Mud, DeepMud or Beach");
    road.pace = from.Number("pace", 1);
    road.treads = from.Number("treads", 0);
    road.boards = from.Number("boards", 0);
    road.wet = from.Number("wet", 0);
    road.size = from.Number("size", road.size);
    road.lines = from.Number("lines", road.lines);
    road.kerbs = from.Flag("kerbs");
    road.kerbRadius = from.Number("kerbRadius", road.kerbRadius);
    road.low = from.Triple("low", road.low);
    road.high = from.Triple("high", road.high);
    road.edgeLine = from.Triple("edgeLine", road.edgeLine);
    road.middleLine = from.Triple("middleLine", road.middleLine);
    road.kerbOne = from.Triple("kerbOne", road.kerbOne);
    road.kerbTwo = from.Triple("kerbTwo", road.kerbTwo);
    return road;
}

Place::Side ReadSide(const Description& from, const Place& place) {
    Place::Side side;
    side.shape = from.Drawn("shape", 0);
    side.ground = from.Text("ground", "RoadRunOff");
    if (side.ground != "RoadRunOff" && side.ground != "BeachRunOff" && side.ground != "MudRunOff")
        from["ground"].Refuse("ground is RoadRunOff, BeachRunOff or MudRunOff");
    side.edge = from.Text("edge", "");
    // An empty name is valid and means that there is no edge; any other must already be among the
    // edges of the kits. Houses below follow the same rule.
    if (!side.edge.empty() && !place.edges.contains(side.edge)) from.Refuse("no edge is called " + side.edge);
    side.houses = from.Text("houses", "");
    if (!side.houses.empty() && !place.houses.contains(side.houses))
        from.Refuse("there are no houses called " + side.houses);
    side.paved = from.Number("paved", 0);
    // These defaults differ from the zeros in the struct: a side that is read without them has its
    // houses 3.2 back, varying by 0.6.
    side.back = from.Number("back", 3.2f);
    side.uneven = from.Number("uneven", 0.6f);
    side.gap = from.Number("gap", 0);
    // A row is a list in the order of the struct's fields: kind, every, out, turn. With [kind, 25,
    // 1.5] the things stand 25 m apart, 1.5 out, and the missing turn is 0.
    for (const Description& row : from["rows"])
        side.rows.push_back({ReadKind(row.Item(0), place), row.Number(1), row.Number(2), row.Number(3, 0)});
    return side;
}

Place::Houses ReadHouses(const Description& from) {
    Place::Houses houses;
    // Fractions are cut off, so 2.9 floors are 2. The range is checked after that, and equal
    // numbers are allowed for houses of one height.
    houses.floorsLeast = int(from.Number("floorsLeast", 1));
    houses.floorsMost = int(from.Number("floorsMost", 3));
    if (houses.floorsMost < houses.floorsLeast) from.Refuse("houses have fewer floors at most than at least");
    // Without a width the default pair stays; with one, both numbers are read.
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
    plants.kind = ReadKind(from["kind"], place);
    plants.every = from.Number("every", plants.every);
    // One plant may stand in each square of this size, so halving the distance makes four times as
    // many squares. The limit bounds that number.
    if (plants.every < 1) from.Refuse("plants stand at least 1 m apart");
    plants.from = from.Number("from", plants.from);
    plants.to = from.Number("to", plants.to);
    plants.share = from.Number("share", plants.share);
    plants.clump = from.Number("clump", plants.clump);
    plants.steep = from.Number("steep", plants.steep);
    plants.rocky = from.Number("rocky", 0);
    // Beside water, plants begin 1.5 m above its surface unless told otherwise: with water at 12
    // they start at 13.5. A low that is given replaces this, even below the water. The water's
    // height must be known by now.
    plants.low = from.Number("low", place.HasWater() ? place.water + 1.5f : plants.low);
    plants.high = from.Number("high", plants.high);
    plants.small = from.Number("small", plants.small);
    plants.large = from.Number("large", plants.large);
    plants.sink = from.Number("sink", 0);
    if (const Description tint = from["tint"]) plants.tint = tint.Triple();
    // An empty list means every side, so a misspelt name is refused rather than dropped, which
    // could let the plant grow everywhere.
    for (const Description& side : from["beside"]) {
        if (!place.sides.contains(side.Text())) side.Refuse("there is no land called " + side.Text());
        plants.beside.push_back(side.Text());
    }
    plants.isLined = from.Flag("lined");
    return plants;
}

// The kits lie in a folder next to the one that holds the place: for a/places/b.yaml that is
// a/kits. Roadside belongs to each place and comes first, then the named ones in their own order.
std::vector<std::string> KitsOf(const Description& place, const std::string& path) {
    const std::filesystem::path folder = std::filesystem::path(path).parent_path().parent_path() / "kits";
    std::vector<std::string> files{folder / "Roadside.yaml"};
    // The path is added first and then tested through the reference that emplace_back returns.
    for (const Description& kit : place["kits"])
        if (!std::filesystem::exists(files.emplace_back(folder / (kit.Text() + ".yaml"))))
            kit.Refuse("there is no kit called " + kit.Text());
    return files;
}

}  // namespace

// The description is read here as well, because only it tells which kits belong to the place; a
// kit that doesn't exist is refused here too.
std::vector<std::string> FilesOfPlace(const std::string& path) {
    std::vector<std::string> files = Description::FilesOf(path);
    for (const std::string& kit : KitsOf(Description::FromFile(path), path)) files.push_back(kit);
    return files;
}

Place ReadPlace(const std::string& path) {
    const Description from = Description::FromFile(path), houses = from["houses"];
    Place place;
    const Description ground = from["ground"];
    place.grown = ReadCover(ground["grown"], "grass");
    place.bare = ReadCover(ground["bare"], "earth");
    // The description says "shore" where the struct says beach.
    place.beach = ReadCover(ground["shore"], "sand");
    place.rock = ReadCover(ground["rock"], "rock");

    // Houses and kits before the sides: ReadSide looks up its houses and edges in the place, and
    // its rows need the things.
    for (const std::string& name : houses.Names()) place.houses[name] = ReadHouses(houses[name]);
    place.thingColours = ReadNamedColours(from["things"]);
    // Kits are read into the place itself, which already has its colours for things by then.
    for (const std::string& kit : KitsOf(from, path)) ReadKit(Description::FromFile(kit), place);

    const Description land = from["land"];
    // Each number falls back on what the new Place already holds, so these defaults are kept in
    // the header alone.
    place.water = land.Number("water", place.water);
    place.verge = land.Number("verge", place.verge);
    place.bumps = land.Number("bumps", place.bumps);
    place.shore = land.Number("shore", place.shore);
    place.ridge = land.Number("ridge", place.ridge);
    place.ridgeScale = land.Number("ridgeScale", place.ridgeScale);
    place.ridgeFrom = land.Number("ridgeFrom", place.ridgeFrom);
    place.hasMesas = land.Flag("mesas");
    place.snow = land.Number("snow", place.snow);
    place.barren = land.Number("barren", place.barren);
    place.islands = land.Number("islands", place.islands);
    place.rockFrom = land.Number("rockFrom", place.rockFrom);
    place.rockTo = land.Number("rockTo", place.rockTo);
    place.size = land.Number("size", place.size);
    place.hasPumpkins = land.Flag("pumpkins");
    place.hasHalloween = land.Flag("halloween");
    const Description sides = land["sides"];
    for (const std::string& name : sides.Names()) place.sides[name] = ReadSide(sides[name], place);

    const Description roads = from["roads"];
    // The usual road and the beach are always there. Named roads come last, so one called "road"
    // or "sand" replaces the entry made here.
    place.roads["road"] = ReadRoad(from["road"]);
    place.roads["sand"] = {.floor = "Beach", .pace = 0.85f};
    for (const std::string& name : roads.Names()) place.roads[name] = ReadRoad(roads[name]);

    // Plants need nearly all of the above: kinds from the kits, the names of the sides and the
    // height of the water.
    for (const Description& plants : from["plants"]) place.plants.push_back(ReadPlants(plants, place));
    place.blossom = from.Triple("blossom", place.blossom);
    place.sea.shallow = from["sea"].Triple("shallow", place.sea.shallow);
    place.sea.deep = from["sea"].Triple("deep", place.sea.deep);
    place.sea.foam = from["sea"].Triple("foam", place.sea.foam);
    // Refuses entries that nothing has asked for, such as a misspelt key. A new key therefore has
    // to be read above this line.
    from.RefuseUnread();
    return place;
}

}  // namespace torvex::generator
