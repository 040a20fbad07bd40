/*
 * Builds simple solids and sheets into a growing mesh. Turn, Sweep, Loft and Egg note how many
 * vertices are there already, add rows of their own with normals, and join neighbouring rows with
 * quads, counting on from that base. The normals have to be right before that, since
 * Mesh::AddTriangle picks the order of corners by them. Where a hard edge is wanted, several
 * vertices share one place with different normals.
 */
#include "generator/forms/shapes.h"

#include <glm/gtc/matrix_transform.hpp>

namespace torvex::generator {

// A point is scaled first, then rolled, pitched and yawed, and moved last: the reverse of the
// order written here.
Matrix4 Placed(const Vector3& at, float yaw, float pitch, float roll, const Vector3& scale) {
    Matrix4 m = glm::translate(Matrix4(1.0f), at);
    m = glm::rotate(m, yaw, Vector3(0, 1, 0));
    m = glm::rotate(m, pitch, Vector3(1, 0, 0));
    m = glm::rotate(m, roll, Vector3(0, 0, 1));
    return glm::scale(m, scale);
}

void Turn(Mesh& mesh, const std::string& slot, const std::vector<ProfilePoint>& profile, int segments,
          float from, float to, const Vector3& tint) {
    size_t n = profile.size();
    auto normal = [&](size_t i) {  // of the run from point i to i + 1
        Vector2 d(profile[i + 1].along - profile[i].along, profile[i + 1].radius - profile[i].radius);
        float l = std::max(glm::length(d), 1e-6f);
        // A profile that runs towards +x at a constant radius faces outwards; one that runs back
        // faces the axis, as the inside of a tube needs. The profile must have two points or more.
        return Vector2(-d.y, d.x) / l;
    };
    struct Row {
        float along, radius, shade;
        Vector2 normal;
    };
    std::vector<Row> rows;
    std::vector<int> starts;  // rows that begin a band
    for (size_t i = 0; i < n; ++i) {
        Vector2 before = i > 0 ? normal(i - 1) : normal(i), after = i + 1 < n ? normal(i) : before;
        const ProfilePoint& p = profile[i];
        if (p.sharp && i > 0 && i + 1 < n) {
            rows.push_back({p.along, p.radius, p.shade, before});
            rows.push_back({p.along, p.radius, p.shade, after});
        } else {
            // The tiny offset keeps the sum from being zero where the profile turns straight back.
            rows.push_back({p.along, p.radius, p.shade, glm::normalize(before + after + Vector2(1e-6f, 0))});
        }
        // The last row of a point begins the next band. With a sharp point in the middle of three,
        // the rows are 0 to 3 and the bands begin at 0 and 2, so the twin rows 1 and 2 aren't
        // joined.
        if (i + 1 < n) starts.push_back(int(rows.size()) - 1);
    }
    uint32_t base = uint32_t(mesh.vertices.size()), width = uint32_t(rows.size());
    // One row more than there are segments: after a full turn it stands where the first does, but
    // its texture coordinate is 1 instead of 0.
    for (int s = 0; s <= segments; ++s) {
        float a = Lerp(from, to, float(s) / segments), sy = std::sin(a), cz = std::cos(a);
        for (size_t r = 0; r < rows.size(); ++r) {
            const Row& row = rows[r];
            mesh.Add({{row.along, row.radius * sy, row.radius * cz},
                      {row.normal.x, row.normal.y * sy, row.normal.y * cz},
                      {float(s) / segments, float(r) / float(rows.size() - 1)},
                      Vector4(tint, row.shade)});
        }
    }
    for (int s = 0; s < segments; ++s)
        for (int r : starts) {
            uint32_t a = base + uint32_t(s) * width + uint32_t(r), b = a + width;
            mesh.AddQuad(slot, a, b, b + 1, a + 1);
        }
}

void Sweep(Mesh& mesh, const std::string& slot, const std::vector<SweepPoint>& path, const Vector3& up,
           int sides, float square, bool caps, const Vector4& colour) {
    size_t n = path.size();
    uint32_t base = uint32_t(mesh.vertices.size());
    std::vector<Vector3> ways(n);
    for (size_t i = 0; i < n; ++i) {
        // The direction runs from the point before to the point after, which halves the turn at a
        // bend. Where these coincide, the last direction is kept.
        const Vector3 run = path[std::min(i + 1, n - 1)].at - path[i ? i - 1 : 0].at;
        const Vector3 way = Length(run) > 1e-6f ? glm::normalize(run) : i ? ways[i - 1] : Vector3(0, 0, 1);
        ways[i] = way;
        Vector3 side = glm::cross(up, way);
        if (Length(side) < 1e-3f) side = glm::cross(Vector3(0.1f, 0, 1), way);  // a bar that runs upwards
        side = glm::normalize(side);
        const Vector3 top = glm::cross(way, side);
        for (int k = 0; k < sides; ++k) {
            float a = 2.0f * kPi * (float(k) + 0.5f) / float(sides), c = std::cos(a), s = std::sin(a);
            // With 4 sides the half step puts the corners on the diagonals. If square is 1, c is
            // 0.707 and push 1.414, so the ring is a rectangle of exactly the half sizes; if
            // square is 0, its corners lie on an ellipse.
            float push = Lerp(1.0f, 1.0f / std::max(std::fabs(c), std::fabs(s)), square);
            Vector3 offset = side * (c * push * path[i].half.x) + top * (s * push * path[i].half.y);
            // Dividing by the half sizes gives the normal of an ellipse, so neither may be zero.
            Vector3 normal = glm::normalize(side * (c / path[i].half.x) + top * (s / path[i].half.y));
            mesh.Add({path[i].at + offset, normal, {float(i) / float(n - 1), float(k) / sides}, colour});
        }
    }
    for (size_t i = 0; i + 1 < n; ++i)
        for (int k = 0; k < sides; ++k) {
            uint32_t a = base + uint32_t(i * sides + k), b = base + uint32_t(i * sides + (k + 1) % sides),
                     w = uint32_t(sides);
            mesh.AddQuad(slot, a, b, b + w, a + w);
        }
    if (!caps) return;
    for (int end = 0; end < 2; ++end) {
        size_t i = end ? n - 1 : 0;
        Vector3 normal = end ? ways[i] : -ways[i];
        // The caps copy the rim instead of sharing it, since the normals of the sides would shade
        // the edge as if it were round.
        uint32_t first = uint32_t(mesh.vertices.size());
        for (int k = 0; k < sides; ++k)
            mesh.Add({mesh.vertices[base + i * sides + k].position, normal, {}, colour});
        for (int k = 1; k + 1 < sides; ++k)
            mesh.AddTriangle(slot, first, first + (end ? k : k + 1), first + (end ? k + 1 : k));
    }
}

void BoxAt(Mesh& mesh, const std::string& slot, const Matrix4& where, const Vector3& half, float bevel,
           const Vector4& colour) {
    // Built in a mesh of its own so that Append can turn the normals and, for a mirroring matrix,
    // the triangles.
    Mesh b;
    Box(b, slot, Vector3(0.0f), half, bevel, colour);
    mesh.Append(b, where);
}

void Box(Mesh& mesh, const std::string& slot, const Vector3& centre, const Vector3& half, float bevel,
         const Vector4& colour) {
    // Stays below the smallest half size, so the flat faces keep some area.
    bevel = std::min(bevel, std::min({half.x, half.y, half.z}) * 0.99f);
    uint32_t corner[8][3];  // three vertices a corner, one for each face that meets there
    for (int i = 0; i < 8; ++i) {
        // Bits 0, 1 and 2 of a corner's number say whether it lies on the positive side of x, y
        // and z.
        Vector3 sign(i & 1 ? 1 : -1, i & 2 ? 1 : -1, i & 4 ? 1 : -1);
        for (int f = 0; f < 3; ++f) {
            Vector3 inset(bevel);
            // A face keeps its full distance along its own axis and draws in by the bevel along
            // the other two. Half sizes of 1 and a bevel of 0.1 put the vertices of corner 7 at
            // (1, 0.9, 0.9), (0.9, 1, 0.9) and (0.9, 0.9, 1).
            inset[f] = 0.0f;
            Vector3 normal(0.0f);
            normal[f] = sign[f];
            corner[i][f] = mesh.Add({centre + sign * (half - inset),
                                     normal,
                                     {sign[(f + 1) % 3] * 0.5f + 0.5f, sign[(f + 2) % 3] * 0.5f + 0.5f},
                                     colour});
        }
    }
    auto at = [&](int x, int y, int z, int f) { return corner[x | (y << 1) | (z << 2)][f]; };
    for (int s = 0; s < 2; ++s) {
        auto face = [&](uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
            s ? mesh.AddQuad(slot, a, b, c, d) : mesh.AddQuad(slot, d, c, b, a);
        };
        face(at(s, 0, 0, 0), at(s, 1, 0, 0), at(s, 1, 1, 0), at(s, 0, 1, 0));
        face(at(0, s, 0, 1), at(0, s, 1, 1), at(1, s, 1, 1), at(1, s, 0, 1));
        face(at(0, 0, s, 2), at(1, 0, s, 2), at(1, 1, s, 2), at(0, 1, s, 2));
    }
    // Without a bevel the three vertices of a corner coincide, and strips between them would have
    // no area.
    if (bevel <= 0.0f) return;
    // Strips reuse the vertices of the faces, so the normals blend across the bevel and it looks
    // rounded.
    auto strip = [&](uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
        Vector3 pa = mesh.vertices[a].position,
                n = glm::cross(mesh.vertices[b].position - pa, mesh.vertices[c].position - pa);
        glm::dot(n, pa + mesh.vertices[c].position - centre * 2.0f) > 0 ? mesh.AddQuad(slot, a, b, c, d)
                                                                        : mesh.AddQuad(slot, d, c, b, a);
    };
    for (int i = 0; i < 2; ++i)
        for (int j = 0; j < 2; ++j) {
            strip(at(0, i, j, 1), at(1, i, j, 1), at(1, i, j, 2), at(0, i, j, 2));
            strip(at(i, 0, j, 0), at(i, 1, j, 0), at(i, 1, j, 2), at(i, 0, j, 2));
            strip(at(i, j, 0, 0), at(i, j, 1, 0), at(i, j, 1, 1), at(i, j, 0, 1));
        }
    for (int i = 0; i < 8; ++i) {
        // Crossing to the other side of one axis mirrors a corner, so the order flips with each
        // positive side.
        bool odd = ((i & 1) + ((i >> 1) & 1) + ((i >> 2) & 1)) % 2 != 0;
        odd ? mesh.AddTriangle(slot, corner[i][0], corner[i][1], corner[i][2])
            : mesh.AddTriangle(slot, corner[i][0], corner[i][2], corner[i][1]);
    }
}

void Loft(Mesh& mesh, const std::string& slot, const std::vector<std::vector<Vector3>>& rings, bool closed,
          bool caps, const Vector4& colour, const Vector3& facing) {
    // All rings need as many points as the first, and caps need at least two rings.
    size_t rows = rings.size(), n = rings[0].size();
    uint32_t base = uint32_t(mesh.vertices.size());
    float outside = 0.0f;  // closed bodies face away from their middle
    for (size_t r = 0; r < rows; ++r)
        for (size_t k = 0; k < n; ++k) {
            size_t left = closed ? (k + n - 1) % n : (k ? k - 1 : 0),
                   right = closed ? (k + 1) % n : std::min(k + 1, n - 1);
            // The neighbours on both sides give the two directions of the surface; at an open
            // border the point itself stands in for the missing one.
            Vector3 across = rings[r][right] - rings[r][left],
                    along = rings[std::min(r + 1, rows - 1)][k] - rings[r ? r - 1 : 0][k];
            Vector3 normal = glm::cross(across, along);
            float l = glm::length(normal);
            // Each normal has a vote, larger patches a greater one, and the sum turns all normals
            // or none. The rings may therefore run either way round.
            outside +=
                glm::dot(normal, closed ? rings[r][k] - (rings[r][0] + rings[r][n / 2]) * 0.5f : facing);
            mesh.Add({rings[r][k],
                      l > 1e-9f ? normal / l : Vector3(0, 1, 0),
                      {float(k) / n, float(r) / rows},
                      colour});
        }
    if (outside < 0.0f)
        for (size_t i = base; i < mesh.vertices.size(); ++i)
            mesh.vertices[i].normal = -mesh.vertices[i].normal;
    for (size_t r = 0; r + 1 < rows; ++r)
        for (size_t k = 0; k + (closed ? 0 : 1) < n; ++k) {
            uint32_t a = base + uint32_t(r * n + k), b = base + uint32_t(r * n + (k + 1) % n),
                     w = uint32_t(n);
            mesh.AddQuad(slot, a, b, b + w, a + w);
        }
    if (!caps) return;
    for (int end = 0; end < 2; ++end) {
        const auto& ring = rings[end ? rows - 1 : 0];
        Vector3 middle(0.0f);
        for (const Vector3& p : ring) middle += p / float(n);
        Vector3 normal =
            glm::normalize(glm::cross(ring[1] - middle, ring[0] - middle) + Vector3(0, 1e-9f, 0));
        // Away from the neighbouring ring, judged by that ring's first point.
        if (glm::dot(normal, middle - rings[end ? rows - 2 : 1][0]) < 0.0f) normal = -normal;
        uint32_t centre = mesh.Add({middle, normal, {}, colour}), first = uint32_t(mesh.vertices.size());
        for (const Vector3& p : ring) mesh.Add({p, normal, {}, colour});
        for (uint32_t k = 0; k < n; ++k) {
            uint32_t a = first + k, b = first + uint32_t((k + 1) % n);
            end ? mesh.AddTriangle(slot, centre, a, b) : mesh.AddTriangle(slot, centre, b, a);
        }
    }
}

void Egg(Mesh& mesh, const std::string& slot, const Vector3& centre, const Vector3& radius, int rings,
         int segments, const Vector4& colour) {
    uint32_t base = uint32_t(mesh.vertices.size());
    for (int i = 0; i <= rings; ++i)
        for (int j = 0; j <= segments; ++j) {
            // Row 0 is the pole at +y. The last column repeats the first, so that the texture can
            // end at 1.
            float a = kPi * i / rings, b = 2 * kPi * j / segments;
            Vector3 d(std::sin(a) * std::cos(b), std::cos(a), std::sin(a) * std::sin(b));
            // Dividing by the radius keeps the normals square to an egg that is stretched
            // unevenly; no radius may be zero.
            mesh.Add({centre + d * radius,
                      glm::normalize(d / radius),
                      {float(j) / segments, float(i) / rings},
                      colour});
        }
    for (int i = 0; i < rings; ++i)
        for (int j = 0; j < segments; ++j) {
            // At the first pole a whole row lies in one place, so one triangle of each quad there
            // has no area; ToMeshData leaves it out.
            uint32_t q = base + uint32_t(i * (segments + 1) + j), w = uint32_t(segments + 1);
            mesh.AddQuad(slot, q, q + 1, q + w + 1, q + w);
        }
}

}  // namespace torvex::generator
