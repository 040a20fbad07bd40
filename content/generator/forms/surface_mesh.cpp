/*
 * Turns a field into triangles by reading it on a grid, placing a vertex in each cell where the
 * sign changes and joining the vertices of neighbouring cells. The grid values decide which cells
 * and edges are crossed; the field's slopes then move each vertex to a nearby edge or corner of
 * the shape and onto the surface. Positions have to be final before the quads are built, because
 * the choice of diagonal measures between them. Settle also serves Cut, which needs the same pull
 * to the surface for its own vertices.
 */
#include "generator/forms/surface.h"

namespace torvex::generator {

void Settle(const Field& field, Vector3& p, Vector3& normal, bool keepMiddle, int steps) {
    for (int i = 0; i < steps; ++i) {
        Dual f = field.Slope(p);
        // Without a sideways slope the step leaves x as it was; the caller must have set it to 0
        // already.
        if (keepMiddle) f.d.x = 0.0f;
        float steep = glm::dot(f.d, f.d);
        if (steep < 1e-8f) break;
        // A Newton step along the slope: value 0.02 with a slope of length 2 moves the point 0.02
        // / 2 = 0.01. The cap of 0.03 below keeps a weak slope from throwing it far away.
        Vector3 move = f.d * (-f.v / steep);
        float length = glm::length(move);
        p += length > 0.03f ? move * (0.03f / length) : move;
    }
    Dual f = field.Slope(p);
    if (keepMiddle) f.d.x = 0.0f;
    normal = glm::normalize(f.d + Vector3(0, 1e-9f, 0));
}

namespace {

// Where the surface's planes at the crossings meet: on the edge, if there is one in the cell. Where it is flat, in
// their middle.
Vector3 Crest(const Field& field, const std::vector<Vector3>& crossings, const Vector3& middle, float cell) {
    constexpr float kTowardsMiddle = 0.05f;
    // The small diagonal keeps the matrix invertible when all normals are alike, and holds the
    // vertex near the middle in directions no plane fixes. Four equal planes 0.1 away still pull
    // it 0.4 / 4.05, about 0.099.
    glm::mat3 square(kTowardsMiddle);
    Vector3 sum(0.0f);
    for (const Vector3& p : crossings) {
        const Vector3 slope = field.Slope(p).d;
        const float steep = glm::length(slope);
        if (steep < 1e-4f) continue;
        const Vector3 normal = slope / steep;
        square += glm::outerProduct(normal, normal);
        sum += normal * glm::dot(normal, p - middle);
    }
    return middle + glm::clamp(glm::inverse(square) * sum, Vector3(-0.6f * cell), Vector3(0.6f * cell));
}

}  // namespace

// One vertex in every cell that the surface crosses, one quad for every crossed grid edge.
Skin MeshHalf(const Field& field, const Vector3& low, const Vector3& high, float cell) {
    // Along x the grid starts one cell before the middle, and low.x is not used. With high.x = 1
    // and cell = 0.25 there are 7 nodes, from -0.25 to 1.25.
    const int nx = int((high.x) / cell) + 3, ny = int((high.y - low.y) / cell) + 2,
              nz = int((high.z - low.z) / cell) + 2;
    auto node = [&](int x, int y, int z) { return (size_t(z) * ny + y) * nx + x; };
    auto point = [&](int x, int y, int z) {
        return Vector3((x - 1) * cell, low.y + y * cell, low.z + z * cell);
    };
    std::vector<float> values(size_t(nx) * ny * nz, 1.0f);
    // Blocks that lie clearly inside or outside are filled with one value.
    constexpr int kBlock = 6;
    InParallel((nz + kBlock - 1) / kBlock, [&](int first, int last) {
        for (int bz = first * kBlock; bz < last * kBlock && bz < nz; bz += kBlock)
            for (int by = 0; by < ny; by += kBlock)
                for (int bx = 0; bx < nx; bx += kBlock) {
                    float reach = cell * kBlock * 0.5f;
                    float middle = field.At(point(bx, by, bz) + Vector3(reach));
                    // No node of a block is farther from its centre than 1.74 times reach, so the
                    // one value has the right sign as long as the field changes by less than about
                    // 1.5 per unit of length. A steeper field could lose parts of its surface
                    // here.
                    bool far = std::fabs(middle) > reach * 2.6f;
                    for (int z = bz; z < std::min(bz + kBlock, nz); ++z)
                        for (int y = by; y < std::min(by + kBlock, ny); ++y)
                            for (int x = bx; x < std::min(bx + kBlock, nx); ++x)
                                values[node(x, y, z)] = far ? middle : field.At(point(x, y, z));
                }
    });
    Skin skin;
    std::vector<std::vector<Vector3>> crossings;  // one a vertex
    std::vector<int> vertex(values.size(), -1);
    // Bit 0 of a corner's number is its step in x, bit 1 in y, bit 2 in z. The edges below come in
    // fours, along x, y and z.
    static const int kCorner[8][3] = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {1, 1, 0},
                                      {0, 0, 1}, {1, 0, 1}, {0, 1, 1}, {1, 1, 1}};
    static const int kEdge[12][2] = {{0, 1}, {2, 3}, {4, 5}, {6, 7}, {0, 2}, {1, 3},
                                     {4, 6}, {5, 7}, {0, 4}, {1, 5}, {2, 6}, {3, 7}};
    for (int z = 0; z + 1 < nz; ++z)
        for (int y = 0; y + 1 < ny; ++y)
            for (int x = 0; x + 1 < nx; ++x) {
                float f[8];
                int inside = 0;
                for (int c = 0; c < 8; ++c) {
                    f[c] = values[node(x + kCorner[c][0], y + kCorner[c][1], z + kCorner[c][2])];
                    inside += f[c] < 0.0f;
                }
                if (inside == 0 || inside == 8) continue;
                Vector3 sum(0.0f);
                // Grows in step with the positions, so a vertex's number also finds its crossings.
                std::vector<Vector3>& places = crossings.emplace_back();
                for (const auto& e : kEdge) {
                    float a = f[e[0]], b = f[e[1]];
                    if ((a < 0.0f) == (b < 0.0f)) continue;
                    Vector3 pa(kCorner[e[0]][0], kCorner[e[0]][1], kCorner[e[0]][2]),
                        pb(kCorner[e[1]][0], kCorner[e[1]][1], kCorner[e[1]][2]);
                    // Values -1 and 3 put the crossing at -1 / -4 = 0.25 of the edge.
                    places.push_back(point(x, y, z) + (pa + (pb - pa) * (a / (a - b))) * cell);
                    sum += places.back();
                }
                vertex[node(x, y, z)] = int(skin.positions.size());
                skin.positions.push_back(sum / float(places.size()));
                // The first layer of cells ends at x = 0; its vertices are drawn into that plane
                // and form the open rim of the half.
                skin.pinned.push_back(x == 0);
            }
    skin.normals.resize(skin.positions.size());
    InParallel(int(skin.positions.size()), [&](int first, int last) {
        for (int i = first; i < last; ++i) {
            Vector3& p = skin.positions[i];
            p = Crest(field, crossings[i], p, cell);
            // Has to come between the two calls: Crest may shift x, and Settle only keeps the x it
            // is given.
            if (skin.pinned[i]) p.x = 0.0f;
            Settle(field, p, skin.normals[i], skin.pinned[i]);
        }
    });
    auto quad = [&](int a, int b, int c, int d, bool turn) {
        if (a < 0 || b < 0 || c < 0 || d < 0) return;
        // Going round the other way makes the triangle face the opposite side.
        if (turn) std::swap(b, d);
        // The diagonal that lies nearer to the surface runs along its edges.
        const auto off = [&](int one, int other) {
            const Vector3 &p = skin.positions[one], &q = skin.positions[other];
            // The small share of the length decides for the shorter diagonal where both lie
            // equally near, as on flat parts.
            return std::fabs(field.At((p + q) * 0.5f)) + 0.01f * glm::distance(p, q);
        };
        bool first = off(a, c) <= off(b, d);
        if (first)
            skin.corners.insert(skin.corners.end(), {uint32_t(a), uint32_t(b), uint32_t(c), uint32_t(a),
                                                     uint32_t(c), uint32_t(d)});
        else
            skin.corners.insert(skin.corners.end(), {uint32_t(a), uint32_t(b), uint32_t(d), uint32_t(b),
                                                     uint32_t(c), uint32_t(d)});
    };
    // Starts at 1 because the quads reach back to the cell before. In x this also leaves out the
    // edges at -cell, which belong to the other half.
    for (int z = 1; z + 1 < nz; ++z)
        for (int y = 1; y + 1 < ny; ++y)
            for (int x = 1; x + 1 < nx; ++x) {
                bool in = values[node(x, y, z)] < 0.0f;
                // The four cells around the edge are listed so that the triangles face its far
                // end. If the near end is the outer one, they are turned, so the skin faces the
                // positive side.
                if (in != (values[node(x + 1, y, z)] < 0.0f))
                    quad(vertex[node(x, y - 1, z - 1)], vertex[node(x, y, z - 1)], vertex[node(x, y, z)],
                         vertex[node(x, y - 1, z)], !in);
                if (in != (values[node(x, y + 1, z)] < 0.0f))
                    quad(vertex[node(x - 1, y, z - 1)], vertex[node(x - 1, y, z)], vertex[node(x, y, z)],
                         vertex[node(x, y, z - 1)], !in);
                if (in != (values[node(x, y, z + 1)] < 0.0f))
                    quad(vertex[node(x - 1, y - 1, z)], vertex[node(x, y - 1, z)], vertex[node(x, y, z)],
                         vertex[node(x - 1, y, z)], !in);
            }
    skin.labels.assign(skin.corners.size() / 3, 0);
    return skin;
}

}  // namespace torvex::generator
