/*
 * Thins a skin by merging vertices into neighbours, cheapest first, until few enough triangles are
 * left or no merge is possible. Each vertex carries a cost that measures its distance to the
 * planes and normals it stands for, and hands it on when it is merged. A queue holds the proposed
 * merges; entries are not removed when they go out of date but recognised when they come up.
 * During the run, dead triangles and vertices keep their places, and the arrays are closed up at
 * the end. Surviving vertices keep their positions and normals.
 */
#include <queue>

#include "generator/forms/surface.h"

namespace torvex::generator {
namespace {

constexpr double kNormalWeight = 0.06 * 0.06;  // a normal off by one unit counts like this distance squared

// What it costs to move a vertex: squared distances to the planes around it, and the error that
// the normals of its triangles would make when they are interpolated from the new place.
struct Cost {
    // Upper half of a symmetric 4 x 4 matrix, row by row: xx, xy, xz, x, yy, yz, y, zz, z and the
    // constant. The sums can be added, so a merged vertex needs no list of its planes.
    double q[10] = {};
    double n[3][4] = {};
    double weight = 0.0;

    void AddForm(const double v[4], double w) {
        for (int i = 0, k = 0; i < 4; ++i)
            for (int j = i; j < 4; ++j) q[k++] += w * v[i] * v[j];
    }
    void AddPlane(const glm::dvec3& normal, const glm::dvec3& through, double w) {
        // The form gives the distance to the plane. For z = 2 and weight 1 it is (0, 0, 1, -2), so
        // q[7] = 1, q[8] = -2, q[9] = 4, and At z = 5 gives 5 * (5 - 4) + 4 = 9, the square of 3.
        double v[4] = {normal.x, normal.y, normal.z, -glm::dot(normal, through)};
        AddForm(v, w);
    }
    // One component of the normal, linear over the triangle: gradient · p + offset.
    void AddNormal(int c, const glm::dvec3& gradient, double offset, double w) {
        double v[4] = {gradient.x, gradient.y, gradient.z, offset};
        AddForm(v, w);
        for (int i = 0; i < 4; ++i) n[c][i] += w * v[i];
    }
    void operator+=(const Cost& o) {
        for (int i = 0; i < 10; ++i) q[i] += o.q[i];
        for (int c = 0; c < 3; ++c)
            for (int i = 0; i < 4; ++i) n[c][i] += o.n[c][i];
        weight += o.weight;
    }
    double At(const Vector3& p, const Vector3& normal) const {
        double x = p.x, y = p.y, z = p.z;
        double sum = x * (q[0] * x + 2.0 * (q[1] * y + q[2] * z + q[3])) +
                     y * (q[4] * y + 2.0 * (q[5] * z + q[6])) + z * (q[7] * z + 2.0 * q[8]) + q[9];
        // Completes the squares (g · p + offset - s)² for each component s of the normal: the part
        // without s is in q already, the mixed part is in n, and s² counts with the weight.
        for (int c = 0; c < 3; ++c) {
            double s = normal[c];
            sum += s * (s * weight - 2.0 * (n[c][0] * x + n[c][1] * y + n[c][2] * z + n[c][3]));
        }
        return sum;
    }
};

class Thinner {
public:
    explicit Thinner(Skin& skin)
        : m_skin(skin),
          m_corner(skin.corners),
          m_around(skin.positions.size()),
          m_costs(skin.positions.size()),
          m_own(skin.positions.size()),
          m_borders(skin.positions.size(), 0),
          m_stale(skin.positions.size(), 0),
          m_waits(skin.positions.size(), 0),
          m_stamp(skin.positions.size(), 0) {
        for (size_t t = 0; t < m_skin.Triangles(); ++t)
            for (int i = 0; i < 3; ++i) m_around[m_corner[t * 3 + i]].push_back(uint32_t(t));
        for (size_t t = 0; t < m_skin.Triangles(); ++t) AddTriangle(t);
        for (uint32_t v = 0; v < m_around.size(); ++v) HoldBorders(v);
        for (uint32_t v = 0; v < m_around.size(); ++v)
            m_own[v] = m_costs[v].At(m_skin.positions[v], m_skin.normals[v]);
    }

    void Run(size_t wanted) {
        size_t left = m_skin.Triangles();
        for (uint32_t v = 0; v < m_around.size(); ++v) Propose(v);
        while (left > wanted && !m_steps.empty()) {
            Step step = m_steps.top();
            m_steps.pop();
            // The vertex has been merged away, or a later proposal replaced this one.
            if (m_around[step.from].empty() || step.stamp != m_stamp[step.from]) continue;
            if (m_stale
                    [step.from]) {  // its surroundings changed since; costs only grow, so looking again now is early enough
                Propose(step.from);
                continue;
            }
            // Fits must run right before Merge, which reads the ring of neighbours it leaves
            // behind. An inner merge usually takes two triangles, so the result can end one below
            // the wanted number.
            if (Fits(step.from, step.to))
                left -= Merge(step.from, step.to);
            else
                Propose(step.from, true);
        }
        CloseGaps();
    }

private:
    struct Step {
        float cost;
        uint32_t from, to, stamp;
        // The queue puts the greatest on top, so the comparison is reversed to get the cheapest.
        bool operator<(const Step& o) const { return cost > o.cost; }
    };

    void AddTriangle(size_t t) {
        const uint32_t* v = &m_corner[t * 3];
        glm::dvec3 p0 = m_skin.positions[v[0]], e1 = glm::dvec3(m_skin.positions[v[1]]) - p0,
                   e2 = glm::dvec3(m_skin.positions[v[2]]) - p0;
        glm::dvec3 cross = glm::cross(e1, e2);
        double twice = glm::length(cross);
        // A triangle without area has no plane, so it adds no cost.
        if (twice < 1e-12) return;
        glm::dvec3 n = cross / twice;
        Cost cost;
        // A third of the area for each corner: with legs of 1 and 1, twice is 1 and w is 1 / 6.
        double w = twice / 6.0;
        if (!m_skin.care.empty()) w *= (m_skin.care[v[0]] + m_skin.care[v[1]] + m_skin.care[v[2]]) / 3;
        cost.AddPlane(n, p0, w);
        // After scaling, r1 gives 1 along e1 and 0 along e2, and r2 the reverse. The gradient
        // built from them therefore meets the normals of all three corners.
        glm::dvec3 r1 = glm::cross(e2, n), r2 = glm::cross(n, e1);
        r1 /= glm::dot(r1, e1);
        r2 /= glm::dot(r2, e2);
        for (int c = 0; c < 3; ++c) {
            double s0 = m_skin.normals[v[0]][c];
            glm::dvec3 gradient = r1 * (m_skin.normals[v[1]][c] - s0) + r2 * (m_skin.normals[v[2]][c] - s0);
            cost.AddNormal(c, gradient, s0 - glm::dot(gradient, p0), w * kNormalWeight);
        }
        cost.weight = w * kNormalWeight;
        for (int i = 0; i < 3; ++i) m_costs[v[i]] += cost;
    }

    bool Has(uint32_t t, uint32_t v) const {
        return m_corner[t * 3] == v || m_corner[t * 3 + 1] == v || m_corner[t * 3 + 2] == v;
    }

    // An edge is a border when it has one triangle only or separates two labels.
    bool IsBorder(uint32_t a, uint32_t b) const {
        int found = 0, label = -1;
        for (uint32_t t : m_around[a])
            if (Has(t, b)) {
                if (found++ && label != m_skin.labels[t]) return true;
                label = m_skin.labels[t];
            }
        return found == 1;
    }

    void Neighbours(uint32_t v, std::vector<uint32_t>& list) const {
        list.clear();
        for (uint32_t t : m_around[v])
            for (int i = 0; i < 3; ++i) {
                uint32_t o = m_corner[t * 3 + i];
                if (o != v && std::find(list.begin(), list.end(), o) == list.end()) list.push_back(o);
            }
    }

    // A plane upright on every border edge holds the border's drawing.
    void HoldBorders(uint32_t v) {
        Neighbours(v, m_ring);
        for (uint32_t o : m_ring) {
            if (!IsBorder(v, o)) continue;
            // Two border edges mean the vertex lies along a border; another number above zero
            // means that borders meet or end there. Counted before the length test, so that very
            // short edges count too.
            ++m_borders[v];
            glm::dvec3 along = m_skin.positions[o] - m_skin.positions[v];
            double length = glm::length(along);
            if (length < 1e-7) continue;
            // The plane contains the edge, so sliding along a straight border costs nothing while
            // leaving it sideways does.
            m_costs[v].AddPlane(glm::normalize(glm::cross(along / length, glm::dvec3(m_skin.normals[v]))),
                                m_skin.positions[v],
                                length * length * 1.5 * (m_skin.care.empty() ? 1 : m_skin.care[v]));
        }
    }

    // Finds the neighbour that can swallow this vertex at the lowest cost. Whether it fits is asked once the turn comes,
    // and then of all.
    void Propose(uint32_t v, bool mustFit = false) {
        // Makes every step queued earlier for this vertex invalid.
        ++m_stamp[v];
        m_stale[v] = 0;
        m_waits[v] = 0;
        // Vertices where borders meet or end are never merged away, though others may merge into
        // them.
        if (m_around[v].empty() || (m_borders[v] != 0 && m_borders[v] != 2)) return;
        Neighbours(v, m_ring);
        double best = 1e30;
        uint32_t to = v;
        // Works on a copy because Fits fills the ring anew.
        for (uint32_t o : std::vector(m_ring)) {
            // This is the whole cost the merged vertex will have, not just the increase; Merge
            // arrives at the same sum.
            double c = m_costs[v].At(m_skin.positions[o], m_skin.normals[o]) + m_own[o];
            // A border vertex may move only along its border, or the line between two labels would
            // be pulled into a panel. Fits comes last as the dearest test.
            if (c >= best || (m_borders[v] == 2 && !IsBorder(v, o)) || (mustFit && !Fits(v, o))) continue;
            best = c;
            to = o;
        }
        // With no target the vertex leaves the queue, until a merge beside it proposes it again.
        if (to == v) return;
        m_waits[v] = 1;
        m_steps.push({float(best), v, to, m_stamp[v]});
    }

    // The skin must stay one sheet, and no triangle may turn over.
    bool Fits(uint32_t from, uint32_t to) {
        Neighbours(from, m_ring);
        Neighbours(to, m_other);
        int shared = 0, between = 0;
        for (uint32_t v : m_ring) shared += std::find(m_other.begin(), m_other.end(), v) != m_other.end();
        for (uint32_t t : m_around[from]) between += Has(t, to);
        // Each shared neighbour must belong to a triangle between the two vertices. One more would
        // mean that the merge folds separate parts of the skin together along an edge.
        if (between == 0 || shared != between) return false;
        for (uint32_t t : m_around[from]) {
            if (Has(t, to)) continue;
            Vector3 p[3], q[3];
            for (int i = 0; i < 3; ++i) {
                uint32_t v = m_corner[t * 3 + i];
                p[i] = m_skin.positions[v];
                q[i] = v == from ? m_skin.positions[to] : p[i];
            }
            Vector3 before = glm::cross(p[1] - p[0], p[2] - p[0]),
                    after = glm::cross(q[1] - q[0], q[2] - q[0]);
            float size = glm::length(after);
            // A triangle may tilt by about 69 degrees at the most, and must not shrink to nothing.
            // Those that contain both vertices were left out, since they vanish.
            if (size < 1e-8f || glm::dot(before, after) < 0.35f * glm::length(before) * size) return false;
        }
        return true;
    }

    size_t Merge(uint32_t from, uint32_t to) {
        size_t removed = 0;
        for (uint32_t t : m_around[from]) {
            uint32_t* c = &m_corner[t * 3];
            if (Has(t, to)) {
                for (int i = 0; i < 3; ++i)
                    if (c[i] != from) {
                        // The list of the vanishing vertex itself is left alone, because the loop
                        // is walking through it.
                        auto& list = m_around[c[i]];
                        list.erase(std::find(list.begin(), list.end(), t));
                    }
                c[0] = c[1] = c[2] = UINT32_MAX;
                ++removed;
            } else {
                for (int i = 0; i < 3; ++i)
                    if (c[i] == from) c[i] = to;
                m_around[to].push_back(t);
            }
        }
        // An empty list marks the vertex as gone, for Run, Propose and CloseGaps.
        m_around[from].clear();
        // The new place is thus still measured against the planes of the first skin, and errors of
        // many small merges can't add up unseen.
        m_costs[to] += m_costs[from];
        m_own[to] = m_costs[to].At(m_skin.positions[to], m_skin.normals[to]);
        // What fitted nowhere may do so now.
        for (uint32_t v : std::vector(m_ring))  // filled by Fits()
            if (m_waits[v])
                m_stale[v] = 1;
            else if (v != to)
                Propose(v);
        Propose(to);
        return removed;
    }

    void CloseGaps() {
        std::vector<uint32_t> moved(m_around.size(), UINT32_MAX);
        uint32_t next = 0;
        for (uint32_t v = 0; v < m_around.size(); ++v)
            if (!m_around[v].empty()) {
                // Writing never overtakes reading, so no second array is needed. If vertex 1 of
                // four is gone, 0, 2 and 3 become 0, 1 and 2.
                m_skin.positions[next] = m_skin.positions[v];
                m_skin.normals[next] = m_skin.normals[v];
                m_skin.pinned[next] = m_skin.pinned[v];
                if (!m_skin.care.empty()) m_skin.care[next] = m_skin.care[v];
                moved[v] = next++;
            }
        m_skin.positions.resize(next);
        m_skin.normals.resize(next);
        m_skin.pinned.resize(next);
        if (!m_skin.care.empty()) m_skin.care.resize(next);
        size_t kept = 0;
        for (size_t t = 0; t < m_skin.Triangles(); ++t) {
            if (m_corner[t * 3] == UINT32_MAX) continue;
            for (int i = 0; i < 3; ++i) m_corner[kept * 3 + i] = moved[m_corner[t * 3 + i]];
            m_skin.labels[kept++] = m_skin.labels[t];
        }
        m_corner.resize(kept * 3);
        // Must wait until the loop is done, because the labels give the number of triangles.
        m_skin.labels.resize(kept);
    }

    Skin& m_skin;
    // Refers to the skin's own corners, so merges change the skin at once.
    std::vector<uint32_t>& m_corner;
    std::vector<std::vector<uint32_t>> m_around;
    std::vector<Cost> m_costs;
    // What each vertex costs at its present place; must be renewed whenever its cost changes.
    std::vector<double> m_own;
    // Border edges at each vertex, whether its surroundings changed since its last proposal, and
    // whether it has a valid step in the queue.
    std::vector<uint8_t> m_borders, m_stale, m_waits;
    // The ring and the other list are scratch space that Neighbours overwrites.
    std::vector<uint32_t> m_stamp, m_ring, m_other;
    std::priority_queue<Step> m_steps;
};

}  // namespace

void ThinOut(Skin& skin, size_t triangles) {
    // The skin can keep more triangles than asked for, if the remaining merges would break its
    // shape or borders.
    if (skin.Triangles() > triangles) Thinner(skin).Run(triangles);
}

}  // namespace torvex::generator
