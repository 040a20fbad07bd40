/*
 * Adds a grid of vertices to a mesh, with fewer triangles where height and colour change evenly.
 * Thinning first marks the corners that have to stay, then splits each tile down to those marks,
 * and AddGrid turns the corners in use into mesh vertices. The tile has to be a power of two, and
 * columns - 1 and rows - 1 multiples of it.
 */
#include "generator/forms/grid.h"

namespace torvex::generator {
namespace {

// Triangles are halved at the middle of their longest side, by a corner that has to stay. Such a corner needs the one
// opposite to that side, on either side of it: so both neighbours are halved there, and no gap opens.
class Thinning {
public:
    explicit Thinning(const Grid& grid) : m_grid(grid), m_stays(grid.vertices.size(), false) {
        // Small steps come first: a pass marks only corners that a later one looks at, so a single
        // run is enough. A tile of 8 takes steps 1, 2 and 4.
        for (int step = 1; step < grid.tile; step *= 2) {
            KeepSides(step);
            KeepMiddles(step);
        }
    }

    void AddTriangles(const std::function<void(size_t, size_t, size_t)>& add) const {
        const int tile = m_grid.tile;
        for (int z = 0; z + tile < m_grid.rows; z += tile)
            for (int x = 0; x + tile < m_grid.columns; x += tile) {
                const Corner a{x, z}, b{x + tile, z}, c{x + tile, z + tile}, d{x, z + tile};
                // Diagonals alternate like a chessboard. KeepMiddles uses the same rule at half a
                // tile, and the two have to agree.
                const bool rises = (x + z) / tile % 2 == 0;
                Halve(rises ? a : b, rises ? c : d, rises ? b : c, add);
                Halve(rises ? a : b, rises ? c : d, rises ? d : a, add);
            }
    }

private:
    struct Corner {
        int x, z;
    };

    size_t At(Corner c) const { return size_t(c.z * m_grid.columns + c.x); }
    void Keep(Corner c) {
        if (c.x >= 0 && c.z >= 0 && c.x < m_grid.columns && c.z < m_grid.rows) m_stays[At(c)] = true;
    }
    // Tells how far off the surface would be if a straight edge replaced the corner: 1.3 between
    // heights 0 and 2 is off by 0.3.
    bool Matters(Corner c, Corner from, Corner to) const {
        const Vertex &v = m_grid.vertices[At(c)], &a = m_grid.vertices[At(from)],
                     &b = m_grid.vertices[At(to)];
        const Vector4 colour = glm::abs(v.colour - (a.colour + b.colour) * 0.5f);
        return std::max({colour.x, colour.y, colour.z, colour.w}) > m_grid.colourTolerance ||
               std::abs(v.position.y - (a.position.y + b.position.y) * 0.5f) > m_grid.heightTolerance;
    }

    // Halfway between two corners of a square that is two steps wide.
    void KeepSides(int step) {
        for (int z = 0; z < m_grid.rows; z += step)
            for (int x = z / step % 2 ? 0 : step; x < m_grid.columns; x += 2 * step) {
                const Corner along = z / step % 2 ? Corner{0, step} : Corner{step, 0};
                const Corner c{x, z};
                // A corner marked by an earlier pass isn't measured again, but still has to pass
                // its mark on.
                if (!m_stays[At(c)] && !Matters(c, {x - along.x, z - along.z}, {x + along.x, z + along.z}))
                    continue;
                m_stays[At(c)] = true;
                // The middles of the squares on either side. At the grid's border one lies
                // outside, and Keep ignores it.
                Keep({x - along.z, z - along.x});
                Keep({x + along.z, z + along.x});
            }
    }
    // Of such squares; the diagonal runs to the middle of the next larger square.
    void KeepMiddles(int step) {
        for (int z = step; z < m_grid.rows; z += 2 * step)
            for (int x = step; x < m_grid.columns; x += 2 * step) {
                const bool rises = ((x - step) / (2 * step) + (z - step) / (2 * step)) % 2 == 0;
                const int up = rises ? step : -step;
                const Corner c{x, z};
                if (!m_stays[At(c)] && !Matters(c, {x - step, z - up}, {x + step, z + up})) continue;
                m_stays[At(c)] = true;
                // The corners off the diagonal, which are side corners for the next step.
                Keep({x - step, z + up});
                Keep({x + step, z - up});
            }
    }

    void Halve(Corner a, Corner b, Corner top, const std::function<void(size_t, size_t, size_t)>& add) const {
        const Corner middle{(a.x + b.x) / 2, (a.z + b.z) / 2};
        // Has to be known before the middle is used: the diagonal of a single cell has no corner
        // halfway, and the division would round to one of its ends.
        const bool isSmallest = std::abs(a.x - b.x) == 1;  // half a cell
        if (isSmallest || !m_stays[At(middle)]) return add(At(a), At(b), At(top));
        // The short sides become the longest ones of the halves, with the right angle at the
        // middle.
        Halve(top, a, middle, add);
        Halve(b, top, middle, add);
    }

    const Grid& m_grid;
    std::vector<bool> m_stays;
};

}  // namespace

void AddGrid(Mesh& mesh, const std::string& slot, const Grid& grid,
             const std::function<bool(const Vertex&)>& isWanted) {
    // UINT32_MAX means not yet added. Corners are added at first use and then shared, so those
    // thinned out don't reach the mesh.
    std::vector<uint32_t> added(grid.vertices.size(), UINT32_MAX);
    const auto corner = [&](size_t i) {
        if (added[i] == UINT32_MAX) added[i] = mesh.Add(grid.vertices[i]);
        return added[i];
    };
    Thinning(grid).AddTriangles([&](size_t a, size_t b, size_t c) {
        const auto& v = grid.vertices;
        // One wanted corner is enough, so triangles across the border stay whole.
        if (!isWanted || isWanted(v[a]) || isWanted(v[b]) || isWanted(v[c]))
            mesh.AddTriangle(slot, corner(a), corner(b), corner(c));
    });
}

}  // namespace torvex::generator
