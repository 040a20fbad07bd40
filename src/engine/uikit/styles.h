// The design tokens of content/ui/tokens.json, and the shorthands by which templates name them.
//
//     Rectangle:    anchor: top-left      sets the pivot too; "fill", "fill-top" and the like stretch
//                   inset: [l, b, r, t]   distances from the parent's edges, or one number for all four
//     any graphic:  colour: ink           also "Cash", "ground.shop", "bone 25%"; so in every colour field
//     any label:    style: body           font, size, and the size that it may shrink to
//                   shrinkTo: caption     another such size, or "none"
//     VantorText:   textKey: BUTTON_OK    a localised text
//     VantorButton: onClick: Shop.OnBuy   calls an operation
#pragma once

#include "core/yaml.h"

namespace torvex {

class Styles {
public:
    // For code. An unknown name is logged, and gives magenta or 0.
    static Colour GetColour(std::string_view name);
    static float GetNumber(std::string_view path);  // "motion.stripeIn.time"

    // Turns shorthands and names among the fields of a component into plain fields and values.
    static Yaml Expand(const Type& component, const Yaml& fields, const YamlReader::Report& report);
};

}  // namespace torvex
