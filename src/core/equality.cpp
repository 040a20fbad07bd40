/*
 * Compares two values by the shapes they carry at run time. TypelessEqual decides for nothing and
 * for plain values; EqualValue falls back to identity for the rest.
 */
#include "core/equality.h"

#include "core/debug.h"
#include "core/json.h"

namespace torvex {
namespace {

// Needs a value that has a shape. EqualValue gets here only after TypelessEqual has settled the
// cases with nothing in them.
const void* IdentityOf(const Value& value) {
    const Shape& shape = *value.GetShape();
    if (shape.record) return shape.record(value.Data());
    return shape.object ? shape.object(value.Data()) : value.Data();
}

}  // namespace

std::optional<bool> TypelessEqual(const Value& lhs, const Value& rhs) {
    if (lhs.IsNothing() || rhs.IsNothing()) return lhs.IsNothing() == rhs.IsNothing();
    using Kind = Shape::Kind;
    // Only the left kind is looked at: a list against a number gives none, while a number against
    // a list throws below.
    switch (lhs.GetShape()->kind) {
        case Kind::Opaque:
        case Kind::Shared:
        case Kind::Reference:
        case Kind::Asset:
        case Kind::Sequence:
        case Kind::Map: return std::nullopt;
        default: break;
    }
    if (lhs.GetShape() != rhs.GetShape())
        throw PayloadError(Format("a {0} can't be compared with a {1}", lhs.TypeName(), rhs.TypeName()));
    if (const auto date = lhs.If<DateTime>()) return *date == rhs.As<DateTime>();  // finer than it is written
    return ToJson(lhs) == ToJson(rhs);
}

bool EqualValue(const Value& lhs, const Value& rhs) {
    if (const auto decided = TypelessEqual(lhs, rhs)) return *decided;
    Debug::LogWarning("A {0} and a {1} are neither plain values nor comparable", lhs.TypeName(),
                      rhs.TypeName());
    return IdentityOf(lhs) == IdentityOf(rhs);
}

}  // namespace torvex
