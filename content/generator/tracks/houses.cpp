/*
 * Turns a place's building rules and a seed into a house model with four shapes, from full detail
 * to a bare body and roof. BuildHouse calls Raise once for each shape with fresh dice of the same
 * seed, so the shapes agree on width, floors, depth and colours as long as the draws come in the
 * same order. Raise builds the body and roof first, lets MapMetres lay uv on them, and only then
 * adds doors, windows, balconies and awnings through a Wall frame or as flat sheets.
 */
#include "generator/tracks/houses.h"

#include "generator/forms/shapes.h"

namespace torvex::generator {

// The normal gives two directions in the surface, one level and one up the slope, and the position
// is measured along both. A wall facing +z gets uv = (x, y), so one unit of uv is one metre.
// Normals must be of unit length.
void MapMetres(Mesh& mesh, size_t firstVertex) {
    for (size_t i = firstVertex; i < mesh.vertices.size(); ++i) {
        Vertex& v = mesh.vertices[i];
        Vector3 along = glm::cross(Vector3(0, 1, 0), v.normal);
        // On floors and flat roofs the normal is nearly upright, so the cross product is too short
        // to give a direction; x and z serve instead.
        if (glm::length(along) < 0.05f) {
            v.uv = {v.position.x, v.position.z};
            continue;
        }
        along = glm::normalize(along);
        v.uv = {glm::dot(v.position, along), glm::dot(v.position, glm::cross(v.normal, along))};
    }
}

namespace {

// An empty list gives the fallback and draws nothing from the dice.
Vector3 Pick(const std::vector<Vector3>& colours, Dice& dice, const Vector3& otherwise) {
    return colours.empty() ? otherwise : colours[size_t(dice.Index(int(colours.size())))];
}

// The normal comes from a, b and c, so the corners must run counter-clockwise as seen from
// outside, and these three must not lie on one line.
void Flat(Mesh& mesh, const char* slot, const Vector3& a, const Vector3& b, const Vector3& c,
          const Vector3& d, const Vector4& colour) {
    Vector3 n = glm::normalize(glm::cross(b - a, c - a));
    uint32_t i = mesh.Add({a, n, {0, 0}, colour});
    mesh.Add({b, n, {1, 0}, colour}), mesh.Add({c, n, {1, 1}, colour}), mesh.Add({d, n, {0, 1}, colour});
    mesh.AddQuad(slot, i, i + 1, i + 2, i + 3);
}

// The same drawing code thus serves the front and both sides; only the frame differs.
struct Wall {  // a way to draw on a wall: x along it, y up, z out of it
    Matrix4 frame;
    void Sheet(Mesh& mesh, const char* slot, const Vector3& at, const Vector2& half,
               const Vector4& colour) const {
        const auto corner = [&](float x, float y) {
            return Vector3(frame * Vector4(at.x + x * half.x, at.y + y * half.y, at.z, 1));
        };
        Flat(mesh, slot, corner(-1, -1), corner(1, -1), corner(1, 1), corner(-1, 1), colour);
    }
    void Box(Mesh& mesh, const char* slot, const Vector3& at, const Vector3& half,
             const Vector4& colour) const {
        BoxAt(mesh, slot, frame * Placed(at), half, 0.0f, colour);
    }
};

// Here wide and high are half sizes, measured from the centre (x, y). The sheets lie at different
// distances from the wall, so that none coincides with another.
void Window(Mesh& mesh, Dice& dice, const Wall& wall, float x, float y, float wide, float high,
            const Vector3& frame, const Vector3& shutter, int detail) {
    // All three draws come before any choice by detail. The two shapes with windows therefore use
    // the dice equally, and what follows stays the same in both.
    bool lit = dice.Unit() < 0.4f, open = dice.Unit() < 0.8f;
    Vector4 trim(frame, 1.0f);
    Vector3 glass = Lerp(Vector3(0.012f, 0.018f, 0.025f), Vector3(0.05f, 0.06f, 0.07f), dice.Unit());
    // From afar the frame shows as a lighter rim.
    if (detail > 0)
        wall.Sheet(mesh, "plain", {x, y, 0.03f}, Vector2(wide, high) + 0.1f, Vector4(frame * 0.9f, 1));
    if (lit)
        wall.Sheet(mesh, "glow", {x, y, 0.05f}, Vector2(wide, high) * 0.92f,
                   Vector4(0.05f, 0.032f, 0.014f, 1));
    else
        wall.Sheet(mesh, "window", {x, y, 0.04f}, {wide, high}, Vector4(glass, 1));
    if (detail > 0) return;
    wall.Box(mesh, "plain", {x, y - high - 0.06f, 0.09f}, {wide + 0.14f, 0.05f, 0.12f}, trim);
    wall.Box(mesh, "plain", {x, y + high + 0.05f, 0.05f}, {wide + 0.08f, 0.06f, 0.07f}, trim);
    for (float s : {-1.0f, 1.0f})
        wall.Sheet(mesh, "plain", {x + s * (wide + 0.03f), y, 0.1f}, {0.045f, high}, trim);
    wall.Sheet(mesh, "plain", {x, y, 0.07f}, {0.025f, high}, trim);
    // A negative red marks a style without shutters.
    if (shutter.x < 0.0f) return;
    // With wide = 0.48, an open shutter is centred 0.84 m from the middle and covers 0.60 to 1.08
    // m, clear of the glass. A closed pair is centred at 0.24 m, each leaf covering its half of
    // the pane.
    for (float s : {-1.0f, 1.0f})
        if (open)
            wall.Sheet(mesh, "wood", {x + s * (wide * 1.55f + 0.1f), y, 0.09f}, {wide * 0.5f, high + 0.02f},
                       Vector4(shutter, 1));
        else
            wall.Sheet(mesh, "wood", {x + s * wide * 0.5f, y, 0.12f}, {wide * 0.49f, high},
                       Vector4(shutter, 1));
}

// The dice come by value, so the caller's are untouched. Everything down to the picked colours is
// drawn before detail matters; a draw put in for one detail only would make the shapes differ from
// there on.
void Raise(Mesh& mesh, const Place::Houses& style, Dice dice, float& width, int detail) {
    width = dice.Range(style.width.x, style.width.y);
    // Both limits are included: for 2 to 4 floors, Index(3) adds 0, 1 or 2.
    int floors = style.floorsLeast + dice.Index(style.floorsMost - style.floorsLeast + 1);
    float deep = dice.Range(7.0f, 10.0f), storey = style.storey, high = storey * floors + 0.5f,
          half = width * 0.5f, pitch = style.pitch;
    const std::string &walls = style.wall, &roof = style.roof;
    Vector3 paint = Pick(style.walls, dice, Vector3(0.7f)), trim = Pick(style.trims, dice, Vector3(0.75f)),
            tile = Pick(style.tiles, dice, {0.5f, 0.2f, 0.1f});
    // Minus one stands for no shutters or no awning, and is tested later through the x of the
    // colour.
    Vector3 shutter = Pick(style.shutters, dice, Vector3(-1.0f)),
            cloth = Pick(style.awnings, dice, Vector3(-1.0f));
    Vector4 wall(paint, 1.0f);
    constexpr float kCellar = 10;  // metres down, for houses on a slope
    const bool isFlat = roof == "flat";
    if (detail == 3) {  // a body and a roof
        // The 0.85 m is the height of the parapet in the nearer shapes, 0.45 + 0.4, so the outline
        // holds when the shape changes.
        const float top = isFlat ? high + 0.85f : high, rise = deep * 0.5f * pitch;
        // The box reaches from the cellar to the top: with top = 9.5 its centre is at -0.25 and
        // its half height 9.75, which gives -10 to 9.5.
        BoxAt(mesh, walls, Placed({0, (top - kCellar) / 2, deep * 0.5f}),
              {half, (top + kCellar) / 2, deep * 0.5f}, 0.0f, wall);
        for (const float s : {-1.0f, 1.0f}) {
            if (isFlat) break;
            // The sign picks the slope as well as the gable: s = 1 starts at the front eaves, z =
            // 0, and s = -1 at the back, z = deep. Running x the other way as well keeps both
            // normals pointing outwards.
            const float eaves = deep * 0.5f * (1 - s), side = s * half;
            const Vector3 ridge(side, high + rise, deep * 0.5f), a(side, high, 0), b(side, high, deep);
            Flat(mesh, roof.c_str(), {-s * half, high, eaves}, {-s * half, ridge.y, ridge.z}, ridge,
                 {side, high, eaves}, Vector4(tile, 1));
            const uint32_t i = mesh.Add({a, {s, 0, 0}, {}, wall});
            mesh.Add({b, {s, 0, 0}, {}, wall}), mesh.Add({ridge, {s, 0, 0}, {}, wall});
            mesh.AddTriangle(walls, i, i + 1, i + 2);
        }
        return MapMetres(mesh, 0);
    }
    BoxAt(mesh, walls, Placed({0, high * 0.5f, deep * 0.5f}), {half, high * 0.5f, deep * 0.5f}, 0.0f, wall);
    // The base reaches from 10 m down to 0.6 m up and stands 6 cm proud of the walls, so its faces
    // do not coincide with theirs.
    BoxAt(mesh, "masonry", Placed({0, (0.6f - kCellar) / 2, deep * 0.5f}),
          {half + 0.06f, (0.6f + kCellar) / 2, deep * 0.5f + 0.06f}, 0.0f, Vector4(paint * 0.6f + 0.1f, 1));
    if (isFlat) {
        BoxAt(mesh, "plain", Placed({0, high + 0.12f, deep * 0.5f}),
              {half + 0.12f, 0.14f, deep * 0.5f + 0.12f}, 0.0f, Vector4(trim, 1));
        for (float x : {-1.0f, 1.0f})
            BoxAt(mesh, walls, Placed({x * (half - 0.1f), high + 0.45f, deep * 0.5f}),
                  {0.12f, 0.4f, deep * 0.5f}, 0.0f, wall);
        for (float z : {0.1f, deep - 0.1f})
            BoxAt(mesh, walls, Placed({0, high + 0.45f, z}), {half, 0.4f, 0.12f}, 0.0f, wall);
        if (dice.Unit() < 0.6f)
            BoxAt(mesh, "steel", Placed({dice.Range(-0.5f, 0.5f) * half, high + 0.9f, deep * 0.6f}),
                  {0.7f, 0.6f, 0.6f}, 0.03f, Vector4(0.6f, 0.6f, 0.58f, 1));
    } else {
        // The ridge runs along the street; gable walls close the sides.
        float over = 0.55f, rise = (deep * 0.5f) * pitch, slope = over * pitch, top = high + rise,
              w = half + 0.35f;
        Vector4 t(tile, 1.0f);
        // The eaves drop by overhang times pitch, which keeps the overhang in the plane of the
        // slope: 0.55 m at a pitch of 0.6 lies 0.33 m lower.
        Flat(mesh, roof.c_str(), {-w, high - slope, -over}, {-w, top, deep * 0.5f}, {w, top, deep * 0.5f},
             {w, high - slope, -over}, t);
        Flat(mesh, roof.c_str(), {w, high - slope, deep + over}, {w, top, deep * 0.5f},
             {-w, top, deep * 0.5f}, {-w, high - slope, deep + over}, t);
        Vector4 under(trim * 0.55f, 0.6f);
        for (float s : {-1.0f, 1.0f}) {
            BoxAt(mesh, "wood",
                  Placed({0, high - slope - 0.08f, deep * 0.5f + s * (deep * 0.5f + over - 0.04f)}),
                  {w, 0.09f, 0.05f}, 0.0f, under);
            // The gable ends 2 cm below the roof, so that it does not show through.
            uint32_t i = mesh.Add({{s * half, high - 0.02f, 0}, {s, 0, 0}, {}, wall});
            mesh.Add({{s * half, high - 0.02f, deep}, {s, 0, 0}, {}, wall}),
                mesh.Add({{s * half, top - 0.02f, deep * 0.5f}, {s, 0, 0}, {}, wall});
            mesh.AddTriangle(walls, i, i + 1, i + 2);
        }
        float x = dice.Range(-0.6f, 0.6f) * half;
        BoxAt(mesh, walls, Placed({x, top + 0.2f, deep * 0.62f}), {0.4f, 0.9f, 0.4f}, 0.0f,
              wall * Vector4(0.9f, 0.9f, 0.9f, 1));
        BoxAt(mesh, "plain", Placed({x, top + 1.15f, deep * 0.62f}), {0.48f, 0.07f, 0.48f}, 0.0f,
              Vector4(tile, 1));
    }
    // This must come before the windows and awnings, whose sheets keep the uv from 0 to 1 that
    // Flat gave them.
    MapMetres(mesh, 0);
    const Wall sides[3] = {{Placed({0, 0, 0}, kPi)},
                           {Placed({-half, 0, deep * 0.5f}, -kPi * 0.5f)},
                           {Placed({half, 0, deep * 0.5f}, kPi * 0.5f)}};
    // Houses in a row get windows on the front only, as neighbours hide their sides. The two
    // farther shapes get none.
    for (int s = 0; s < (style.isRow ? 1 : 3) && detail < 2; ++s) {
        float reach = s ? deep * 0.5f : half;
        int count = std::max(1, int((reach * 2.0f - 1.0f) / style.spacing));
        // Side walls get -1, which no window index equals, so they have no door.
        int door = s ? -1 : dice.Index(count);
        for (int f = 0; f < floors; ++f)
            for (int i = 0; i < count; ++i) {
                // Half a metre stays free at each end and the rest is shared evenly: a 10 m front
                // with three windows has them at -3, 0 and 3.
                float x = (i + 0.5f) / count * (reach * 2.0f - 1.0f) - reach + 0.5f, y = f * storey + 1.95f;
                if (f == 0 && i == door) {
                    sides[s].Box(mesh, "wood", {x, 1.1f, 0.04f}, {0.55f, 1.1f, 0.05f},
                                 Vector4(shutter.x < 0 ? Vector3(0.2f, 0.1f, 0.05f) : shutter * 0.8f, 1));
                    sides[s].Box(mesh, "plain", {x, 2.3f, 0.08f}, {0.75f, 0.09f, 0.12f}, Vector4(trim, 1));
                    continue;
                }
                if (s && dice.Unit() < 0.4f) continue;
                Window(mesh, dice, sides[s], x, y, 0.48f, 0.72f, trim, shutter, detail);
                if (!s && f > 0 && dice.Unit() < style.balconies) {
                    sides[s].Box(mesh, "plain", {x, y - 0.95f, 0.5f}, {1.15f, 0.07f, 0.5f}, Vector4(trim, 1));
                    for (int k = -3; k <= 3 && detail == 0; ++k)
                        sides[s].Box(mesh, "steel", {x + k * 0.36f, y - 0.45f, 0.96f},
                                     {0.015f, 0.45f, 0.015f}, Vector4(0.04f, 0.04f, 0.04f, 1));
                    sides[s].Sheet(mesh, "steel", {x, y, 0.96f}, {1.13f, 0.025f},
                                   Vector4(0.04f, 0.04f, 0.04f, 1));
                }
            }
        if (!s && cloth.x >= 0.0f && dice.Unit() < style.shops)  // a striped awning over the ground floor
            for (int k = 0, stripes = int(width / (detail ? 1.8f : 0.6f)); k < stripes; ++k) {
                // Stripes share the width less 0.3 m at each end. A 9 m front has 15 of them close
                // by and 5 in the next shape.
                float a = 0.3f - half + (width - 0.6f) * k / stripes,
                      b = 0.3f - half + (width - 0.6f) * (k + 1) / stripes;
                Flat(mesh, "cloth", {a, 3.0f, -0.05f}, {b, 3.0f, -0.05f}, {b, 2.45f, -1.7f},
                     {a, 2.45f, -1.7f}, Vector4(k % 2 ? Vector3(0.8f, 0.77f, 0.7f) : cloth, 1));
                Flat(mesh, "cloth", {a, 2.45f, -1.7f}, {b, 2.45f, -1.7f}, {b, 2.2f, -1.71f},
                     {a, 2.2f, -1.71f}, Vector4(k % 2 ? Vector3(0.8f, 0.77f, 0.7f) : cloth, 1));
            }
    }
}

}  // namespace

Model BuildHouse(const Place::Houses& style, uint32_t seed, float& width) {
    Model model{"house", {{{}, 55}, {{}, 200}, {{}, 520}, {{}, 2500}}};
    for (int detail = 0; detail < 4; ++detail)
        Raise(model.shapes[size_t(detail)].mesh, style, Dice(seed), width, detail);
    return model;
}

}  // namespace torvex::generator
