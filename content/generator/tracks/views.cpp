/*
 * Finds the place on a road where a following camera has the most triangles to draw. FullestView
 * steps along the road and builds an Eye at each step, whose five planes are tested against the
 * box of each Piece that is within its distances. Pieces hidden behind others count too.
 */
#include "generator/tracks/views.h"

namespace torvex::generator {
namespace {

struct Eye {
    Vector3 at;
    Vector3 sides[5];  // pointing into what it sees: left, right, below, above, ahead

    explicit Eye(const Section& s) : at(s.at - s.ahead * 6.5f + kUp * 2.2f) {
        constexpr float kUpwards = 0.55f, kSideways = 0.98f;  // tangents of half the field of view
        const Vector3 right = glm::normalize(Cross(kUp, s.ahead)), up = Cross(s.ahead, right);
        sides[0] = right + s.ahead * kSideways;
        sides[1] = s.ahead * kSideways - right;
        sides[2] = up + s.ahead * kUpwards;
        sides[3] = s.ahead * kUpwards - up;
        sides[4] = s.ahead;
    }
    bool Sees(const Piece& piece) const {
        return std::all_of(std::begin(sides), std::end(sides), [&](const Vector3& side) {
            // This corner of the box lies furthest along the side's direction: if even it is
            // behind the plane, the whole box is.
            const Vector3 furthest(side.x > 0 ? piece.high.x : piece.low.x,
                                   side.y > 0 ? piece.high.y : piece.low.y,
                                   side.z > 0 ? piece.high.z : piece.low.z);
            return glm::dot(furthest - at, side) > 0;
        });
    }
};

}  // namespace

Sight FullestView(const RoadLine& road, const std::vector<Piece>& pieces, float detail) {
    Sight fullest;
    for (float at = 10; at < road.Length() - 10; at += 15) {
        const Eye eye(road.At(at));
        size_t triangles = 0;
        for (const Piece& piece : pieces) {
            const float away = glm::distance(eye.at, piece.middle) - piece.radius;
            // The nearer bound is left out and the further one let in, so pieces that take over
            // from each other at one distance don't both count.
            if (away > piece.from * detail && away <= piece.until * detail && eye.Sees(piece))
                triangles += piece.triangles;
        }
        if (triangles > fullest.triangles) fullest = {triangles, at};
    }
    return fullest;
}

}  // namespace torvex::generator
