/*
 * Gives the part of a skin where a drawing is negative a new label, with the border along the
 * drawing's zero line. The drawing is read at the corners of the allowed triangles, then nearby
 * vertices move onto the line, then each edge still crossed gets a new vertex, and last the
 * triangles are rewritten as pieces. One array of drawing values ties these passes together: a
 * vertex on the line holds exactly zero, so its edges no longer count as crossed.
 */
#include <unordered_map>

#include "generator/forms/surface.h"

namespace torvex::generator {
namespace {

uint64_t EdgeKey(uint32_t a, uint32_t b) { return a < b ? (uint64_t(a) << 32) | b : (uint64_t(b) << 32) | a; }

// Where the drawing is zero between two points, as a fraction of the way.
float Crossing(const Drawing& drawing, const Vector3& a, const Vector3& b, float fa, float fb) {
    // The two values must have opposite signs. The first guess is linear: values 1 and -3 give 1 /
    // 4 = 0.25 of the way.
    float low = 0.0f, high = 1.0f, t = fa / (fa - fb);
    for (int i = 0; i < 3; ++i) {
        float f = drawing(Lerp(a, b, t));
        if (std::fabs(f) < 1e-5f) break;
        if ((f < 0.0f) == (fa < 0.0f))
            low = t, fa = f;
        else
            high = t, fb = f;
        // Stays a twentieth of the bracket away from both ends, so a bent drawing can't leave the
        // guess stuck at one of them.
        t = low + (high - low) * std::clamp(fa / (fa - fb), 0.05f, 0.95f);
    }
    return t;
}

}  // namespace

void Cut(Skin& skin, const Field& field, const Drawing& drawing, const Allowed& allowed, uint8_t label,
         const Reach& reach) {
    const size_t triangles = skin.Triangles(), vertices = skin.positions.size();
    auto corner = [&](size_t t, int i) { return skin.corners[t * 3 + i]; };
    std::vector<uint8_t> open(triangles, 0), known(vertices, 0);
    // Vertices that no open triangle uses keep 1 and so count as outside the drawing.
    std::vector<float> f(vertices, 1.0f);
    bool any = false;
    for (size_t t = 0; t < triangles; ++t) {
        uint32_t a = corner(t, 0), b = corner(t, 1), c = corner(t, 2);
        Vector3 centre = (skin.positions[a] + skin.positions[b] + skin.positions[c]) / 3.0f;
        if (glm::any(glm::lessThan(centre, reach.low)) || glm::any(glm::greaterThan(centre, reach.high)) ||
            !allowed(skin.labels[t], centre, skin.normals[a]))
            continue;
        open[t] = 1;
        for (uint32_t v : {a, b, c})
            if (!known[v]) {
                known[v] = 1;
                f[v] = drawing(skin.positions[v]);
                any = any || f[v] < 0.0f;
            }
    }
    if (!any) return;

    // A vertex close to the line moves onto it; this avoids slivers.
    std::vector<float> nearest(vertices, 0.3f);
    std::vector<Vector3> target(vertices);
    auto eachCrossing = [&](auto&& work) {
        for (size_t t = 0; t < triangles; ++t)
            if (open[t])
                for (int i = 0; i < 3; ++i) {
                    uint32_t a = corner(t, i), b = corner(t, (i + 1) % 3);
                    if (f[a] * f[b] < 0.0f) work(a, b);
                }
    };
    eachCrossing([&](uint32_t a, uint32_t b) {
        // The cheap linear guess goes first: values 1 and -9 give 0.1, so a would move. Targets
        // are only noted here, since other edges still measure from the old positions.
        float rough = f[a] / (f[a] - f[b]);
        uint32_t near = rough < 0.5f ? a : b;
        if (skin.pinned[near] || std::min(rough, 1.0f - rough) >= nearest[near]) return;
        float t = Crossing(drawing, skin.positions[a], skin.positions[b], f[a], f[b]);
        nearest[near] = std::min(t, 1.0f - t);
        target[near] = Lerp(skin.positions[a], skin.positions[b], t);
    });
    for (size_t v = 0; v < vertices; ++v)
        if (nearest[v] < 0.3f) {
            skin.positions[v] = target[v];
            // The middle needs no holding here: MeshHalf pins its vertices, and pinned ones were
            // passed over above.
            Settle(field, skin.positions[v], skin.normals[v], false, 1);
            skin.pinned[v] = 1;
            f[v] = 0.0f;
        }

    std::unordered_map<uint64_t, uint32_t> splits;
    eachCrossing([&](uint32_t a, uint32_t b) {
        // Triangles that share an edge find the same key and so the same new vertex, and no crack
        // opens. The number stored is the one it gets when appended below.
        auto [split, fresh] = splits.try_emplace(EdgeKey(a, b), uint32_t(skin.positions.size()));
        if (!fresh) return;
        Vector3 p = Lerp(skin.positions[a], skin.positions[b],
                         Crossing(drawing, skin.positions[a], skin.positions[b], f[a], f[b])),
                n;
        Settle(field, p, n, skin.positions[a].x <= 0.0f && skin.positions[b].x <= 0.0f, 1);
        skin.positions.push_back(p);
        skin.normals.push_back(n);
        skin.pinned.push_back(1);
        f.push_back(0.0f);
    });

    auto emit = [&](size_t place, uint32_t a, uint32_t b, uint32_t c, size_t from) {
        // No piece of an open triangle has corners on both sides, so the sum tells its side. With
        // all three on the line it tells nothing, and the centre is asked.
        float side = f[a] + f[b] + f[c];
        if (open[from] && f[a] == 0.0f && f[b] == 0.0f && f[c] == 0.0f)
            side = drawing((skin.positions[a] + skin.positions[b] + skin.positions[c]) / 3.0f);
        uint8_t now = open[from] && side < 0.0f && label != kNoLabel ? label : skin.labels[from];
        if (place == triangles) {
            skin.corners.insert(skin.corners.end(), {a, b, c});
            skin.labels.push_back(now);
        } else {
            skin.corners[place * 3] = a, skin.corners[place * 3 + 1] = b, skin.corners[place * 3 + 2] = c;
            skin.labels[place] = now;
        }
    };
    for (size_t t = 0; t < triangles; ++t) {
        uint32_t v[3], s[3];
        int count = 0;
        for (int i = 0; i < 3; ++i) v[i] = corner(t, i);
        // A closed triangle with a negative corner may share a split edge with an open one. It
        // must be split too, or the new vertex would sit on its unbroken edge; its label stays.
        if (!open[t] && f[v[0]] >= 0.0f && f[v[1]] >= 0.0f && f[v[2]] >= 0.0f) continue;
        for (int i = 0; i < 3; ++i) {
            uint32_t o = v[(i + 1) % 3];
            auto found = f[v[i]] * f[o] < 0.0f ? splits.find(EdgeKey(v[i], o)) : splits.end();
            s[i] = found == splits.end() ? UINT32_MAX : found->second;
            count += s[i] != UINT32_MAX;
        }
        // The last piece takes the triangle's own place, since the others still ask for its label.
        if (count == 0) {
            emit(t, v[0], v[1], v[2], t);
        } else if (count == 1) {
            int i = s[0] != UINT32_MAX ? 0 : s[1] != UINT32_MAX ? 1 : 2;
            emit(triangles, v[i], s[i], v[(i + 2) % 3], t);
            emit(t, s[i], v[(i + 1) % 3], v[(i + 2) % 3], t);
        } else if (count == 2) {
            // In an open triangle c is then alone on its side: it gets one piece, and the
            // four-cornered rest gets two.
            int i = s[0] == UINT32_MAX ? 0 : s[1] == UINT32_MAX ? 1 : 2;  // the edge that stays whole
            uint32_t a = v[i], b = v[(i + 1) % 3], c = v[(i + 2) % 3], bc = s[(i + 1) % 3],
                     ca = s[(i + 2) % 3];
            emit(triangles, c, ca, bc, t);
            emit(triangles, a, b, bc, t);
            emit(t, a, bc, ca, t);
        } else {
            emit(triangles, v[0], s[0], s[2], t);
            emit(triangles, v[1], s[1], s[0], t);
            emit(triangles, v[2], s[2], s[1], t);
            emit(t, s[0], s[1], s[2], t);
        }
    }
}

}  // namespace torvex::generator
