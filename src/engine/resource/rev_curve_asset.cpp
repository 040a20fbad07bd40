/*
 * Describes both curves as fields that a data file can set.
 */
#include "engine/resource/rev_curve_asset.h"

namespace torvex {

DESCRIBE(RevCurveAsset, DataAsset) { FIELDS(m_acceleration_curve, m_deceleration_curve); }

}  // namespace torvex
