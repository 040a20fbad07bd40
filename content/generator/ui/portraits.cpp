/*
 * Draws made-up people as SVG text and writes each as a PNG in two sizes. WritePortraits calls
 * DrawPortrait with a number; that number fixes some traits by arithmetic and seeds the Dice for
 * the others. The traits are kept in a Person, from which functions for face, hair, clothes and so
 * on each return a piece of SVG. DrawPortrait joins the pieces from back to front, since what
 * comes later in SVG covers what came before. Render from atlases.h then turns the sheet into
 * pixels.
 */
#include "generator/ui/portraits.h"

#include <unistd.h>

#include <array>
#include <filesystem>

#include "core/error.h"
#include "core/files.h"
#include "core/format.h"
#include "generator/forms/noise.h"
#include "generator/ui/atlases.h"

namespace torvex::generator {
namespace {

// ---------------------------------------------------------------- drawing

// The head is 54 wide and stands on the middle of a sheet of 128 by 128.
std::string Shape(const std::string& colour, const std::string& path) {
    return Format("<path fill=\"{0}\" d=\"{1}\"/>", colour, path);
}

// The fill is "none" because SVG would otherwise fill even an open path with black.
std::string Line(const std::string& colour, float width, const std::string& path) {
    return Format(
        "<path fill=\"none\" stroke=\"{0}\" stroke-width=\"{1}\" stroke-linecap=\"round\" "
        "stroke-linejoin=\"round\" d=\"{2}\"/>",
        colour, width, path);
}

// Width and height are measured from the middle, as SVG's rx and ry are: a width of 5 makes a disc
// 10 across.
std::string Disc(const std::string& colour, float x, float y, float width, float height) {
    return Format("<ellipse fill=\"{0}\" cx=\"{1}\" cy=\"{2}\" rx=\"{3}\" ry=\"{4}\"/>", colour, x, y, width,
                  height);
}

std::string Disc(const std::string& colour, float x, float y, float radius) {
    return Disc(colour, x, y, radius, radius);
}

// The opacity is that of the group as a whole, so parts that overlap inside it don't show through
// each other.
std::string Faint(float opacity, const std::string& drawing) {
    return Format("<g opacity=\"{0}\">{1}</g>", opacity, drawing);
}

// Adds a mirror image about the middle of the sheet, x becoming 128 - x: an ear at 37 gets its
// partner at 91. Only things that are meant to be symmetrical belong in here.
std::string OnBothSides(const std::string& drawing) {
    return drawing + "<g transform=\"matrix(-1 0 0 1 128 0)\">" + drawing + "</g>";
}

// Takes one draw from the dice. Of four choices, 0.6 gives 2.4 and so the one at index 2; the
// limit of N - 1 keeps a draw of 1 inside the array.
template <size_t N>
const char* Pick(Dice& dice, const std::array<const char*, N>& choices) {
    return choices[std::min(static_cast<size_t>(dice.Unit() * static_cast<float>(N)), N - 1)];
}

// Uses up a draw whatever the answer is, so even a false one moves the dice on for what follows.
bool Chance(Dice& dice, float share) { return dice.Unit() < share; }

// ---------------------------------------------------------------- who it is

struct Skin {
    const char *light, *shade, *lips;
};

// The order carries meaning: DrawPortrait gives spots on the cheeks only to the first two, and
// limits the colours of hair and eyes from the fourth on.
constexpr Skin kSkins[] = {{"#F6D3B8", "#E3AE8C", "#C8605A"}, {"#EFC09B", "#D69A70", "#B9524A"},
                           {"#DDA77B", "#BE8456", "#A4483E"}, {"#C58A5C", "#A26A3F", "#8F3F36"},
                           {"#9C6540", "#7B4A2B", "#7A332F"}, {"#734529", "#55301B", "#652A2A"}};
constexpr std::array kDarkHair{"#1D1916", "#2C2019", "#3F2A1D"};
constexpr std::array kAnyHair{"#1D1916", "#3F2A1D", "#6B4226", "#93592B",
                              "#B9803F", "#DDB264", "#A63F1E", "#8E8A86"};
constexpr std::array kCloth{"#2F6FDE", "#E2483B", "#F2B632", "#1FA37A", "#7A4BD0",
                            "#F3EFE6", "#27241D", "#E8789B", "#5B7C99"};
// The first two are also the choice for the darker skins, which DrawPortrait takes by index, so
// they have to stay in front.
constexpr std::array kEyes{"#5A3A22", "#3D2A1C", "#3F7A52", "#3C73A8"};

// What several parts of the picture must agree on. The trim turns up in clothes, hats, hair ties
// and the headscarf. A style means different hair for women and men, as HairOf has a switch for
// each.
struct Person {
    bool isWoman = false;
    Skin skin{};
    std::string hair, cloth, trim, eyes;
    int style = 0;  // of the hair
};

// ---------------------------------------------------------------- where the picture was taken

std::string Behind(Dice& dice, int number) {
    static constexpr std::array kWalls{"#F2A65A", "#6FB7C9", "#E77C6E", "#86B56B",
                                       "#B795D6", "#F0CB62", "#7F97C4", "#D9D2C3"};
    // Steps of 3 through 8 colours meet each one once, so numbers 0 to 7 get eight different
    // walls: 0, 3, 6, 1, 4, 7, 2, 5. The eighth part of the number shifts the next run by one.
    const std::string wall = kWalls[static_cast<size_t>(number * 3 + number / 8) % kWalls.size()];
    const std::string whole = "M0 0H128V128H0Z";
    // Both numbers of a pair get the same kind of place, and the kinds come round again after 12
    // numbers: 14 gives 7 % 6 = 1, the town.
    switch (number / 2 % 6) {
        case 0:  // hills by day
            return Shape("#9FD6EE", whole) + Disc("#FFF3C4", 100, 26, 13) +
                   Shape("#7FB98B", "M0 74C24 54 44 66 62 72S104 50 128 66V128H0Z") +
                   Shape("#5C9A70", "M0 92C34 78 80 100 128 82V128H0Z");
        case 1: {  // a town at night
            std::string lights = Shape("#222B4A", whole);
            // The only place that uses the dice. Opacity lies between 0.35 and 0.7 and the radius
            // between 3 and 10, and the middles stay above 110.
            for (int i = 0; i < 16; ++i)
                lights += Faint(0.35f + 0.35f * dice.Unit(),
                                Disc(Pick(dice, std::array{"#FFC65C", "#FF7F6B", "#7FD5FF", "#FFF0C0"}),
                                     128 * dice.Unit(), 110 * dice.Unit(), 3 + 7 * dice.Unit()));
            return lights;
        }
        case 2:  // a wall in the evening sun
            return Shape(wall, whole) + Faint(0.22f, Shape("#FFFFFF", "M0 84L84 0H128L0 128Z"));
        case 3:  // the sea
            return Shape("#F9C9A0", whole) + Disc("#FFF0D0", 26, 50, 12) +
                   Shape("#3F8FA8", "M0 62H128V128H0Z") +
                   Line("#8CC8D3", 2, "M6 72H40M92 70H124M14 84H30M100 88H122");
        case 4:  // a garage door
            return Shape(wall, whole) +
                   Faint(0.25f, Line("#1A1A1A", 2, "M0 18H128M0 38H128M0 58H128M0 78H128M0 98H128")) +
                   Faint(0.15f, Shape("#FFFFFF", "M0 0H128V18H0ZM0 38H128V58H0ZM0 78H128V98H0Z"));
        default:  // a studio
            return Shape(wall, whole) + Faint(0.35f, Disc("#FFFFFF", 64, 52, 58));
    }
}

// ---------------------------------------------------------------- clothes

std::string Clothes(const Person& person, int kind) {
    // Reaches down to 130, past the sheet's end at 128, so that no gap shows below the shoulders.
    const std::string body = Shape(person.cloth, "M6 130C8 110 26 103 50 97H78C102 103 120 110 122 130Z");
    const std::string neck = Shape(person.skin.shade, "M53 80H75V98C75 106 53 106 53 98Z");
    // The bare skin in an open neckline. It has to be painted after the body, which would cover
    // it, and is left out where the clothes close at the throat.
    const std::string low = Shape(person.skin.light, "M50 97C56 100 72 100 78 97C76 110 52 110 50 97Z");
    switch (kind) {
        case 0:  // a round collar
            return body + low + neck + Line(person.trim, 3, "M49 97C52 112 76 112 79 97");
        case 1:  // a hood
            return Shape(person.cloth, "M36 106C36 84 92 84 92 106Z") + neck + body + low + neck +
                   Faint(0.25f, Line("#000000", 3, "M42 99C50 116 78 116 86 99")) +
                   OnBothSides(Line(person.trim, 2, "M54 110V124"));
        case 2:  // a driver's suit
            return body + OnBothSides(Shape(person.trim, "M28 105L38 101L44 130H32Z")) + neck +
                   Shape(person.cloth, "M48 94C54 104 74 104 80 94L82 104C74 113 54 113 46 104Z") +
                   Line(person.trim, 2, "M64 109V130");
        case 3:  // a shirt
            // The two halves of the collar come last, over the neck, and meet at the middle line
            // at x = 64.
            return body + low + neck + OnBothSides(Shape("#FFFFFF", "M49 94L64 112L54 118L44 99Z")) +
                   Faint(0.3f, Line("#000000", 1.5f, "M64 113V130"));
        default:  // a roll-neck
            return body + neck + Shape(person.cloth, "M51 89H77L79 102C72 107 56 107 49 102Z") +
                   Faint(0.2f, Line("#000000", 1.5f, "M50 101C56 106 72 106 78 101"));
    }
}

// ---------------------------------------------------------------- faces

std::string Face(const Person& person, int jaw) {
    // The four outlines share everything above the cheeks and differ only further down, so hair,
    // hats and glasses fit each of them. The jaw must be 0 to 3, as it is used as an index
    // unchecked.
    static constexpr const char* kJaws[] = {
        "M37 56C37 35 49 26 64 26S91 35 91 56V64C91 83 78 95 64 95S37 83 37 64Z",
        "M37 56C37 35 49 26 64 26S91 35 91 56V68C91 82 82 94 64 94S37 82 37 68Z",
        "M37 56C37 35 49 26 64 26S91 35 91 56V62C90 80 74 97 64 97S38 80 37 62Z",
        "M37 56C37 35 49 26 64 26S91 35 91 56V72C90 84 78 96 64 96S38 84 37 72Z"};
    // Skin, shadow and red cheeks are drawn larger than the head and cut to the jaw's outline by
    // this clip. Its id must occur once in a sheet, so a sheet can hold only one Face.
    const std::string clip = Format("<clipPath id=\"face\"><path d=\"{0}\"/></clipPath>", kJaws[jaw]);
    // The ears come first and outside the clip: the face covers their inner halves, and the outer
    // ones stand out at the sides.
    return OnBothSides(Disc(person.skin.shade, 37, 65, 5, 7.5f)) + clip + "<g clip-path=\"url(#face)\">" +
           Shape(person.skin.light, "M30 20H98V100H30Z") +
           Faint(0.55f, Shape(person.skin.shade, "M82 20C90 50 88 76 62 98H100V20Z")) +
           OnBothSides(Faint(0.22f, Disc("#E0483C", 47, 73, 7, 5))) + "</g>";
}

std::string Eyes(const Person& person, Dice& dice) {
    // Iris and pupil sit at 53.4, a little right of the white's middle at 53. Mirrored, the other
    // pair sits at 74.6, so both eyes turn slightly inwards.
    std::string eye =
        Disc("#FBF7F0", 53, 62, 5, 3.6f) + Disc(person.eyes, 53.4f, 62, 3) +
        Disc("#14100D", 53.4f, 62, 1.5f) +
        Line("#2A1C16", person.isWoman ? 1.9f : 1.4f, "M47.600 61.500C50 57.500 56 57.500 58.600 61.500");
    if (person.isWoman) eye += Line("#2A1C16", 1.4f, "M47.800 61L45.400 59.400");
    static constexpr std::array kBrows{"M46 54.500Q52 50 59 53", "M46 53Q53 51 59 54.500",
                                       "M46 55Q50 50.500 59 52"};
    // The glints are placed one by one and not mirrored, so that both lie on the same side as if
    // from one light: 54.5 and 75.7 are each 1.1 to the right of their pupil.
    return OnBothSides(eye) + Disc("#FFFFFF", 54.5f, 61, 0.9f) + Disc("#FFFFFF", 75.7f, 61, 0.9f) +
           OnBothSides(Line(person.hair, person.isWoman ? 2 : 3, Pick(dice, kBrows)));
}

std::string Mouth(const Person& person, int kind) {
    switch (kind) {
        case 0:  // laughs
            return Shape("#5A1E1C", "M53 79H75C74 90 54 90 53 79Z") +
                   Shape("#FFFFFF", "M55 79.500H73L71.500 82.800H56.500Z");
        case 1:  // smiles with one corner
            return Line(person.skin.lips, 2.4f, "M55 82C60 84 68 84 74 79");
        case 2:  // smiles
            // Women get filled lips, men a single stroke. The last two digits of #00000055 are its
            // opacity, a third, which makes the line between the lips soft.
            return person.isWoman ? Shape(person.skin.lips,
                                          "M54 80.500C58 78.500 62 78 64 79.500C66 78 70 78.500 74 80.500C70 "
                                          "87 58 87 54 80.500Z") +
                                        Line("#00000055", 1, "M55 80.800C60 82.500 68 82.500 73 80.800")
                                  : Line(person.skin.lips, 2.4f, "M54 80C59 85.500 69 85.500 74 80");
        default:  // is serious
            return person.isWoman ? Shape(person.skin.lips,
                                          "M56 82C60 79.500 62 79.500 64 80.500C66 79.500 68 79.500 72 82C68 "
                                          "86 60 86 56 82Z")
                                  : Line(person.skin.lips, 2.4f, "M56 82H72");
    }
}

std::string Beard(const Person& person, int kind) {
    // The second part of the path, from M55 79, lies round the mouth. With the even-odd rule it
    // becomes a hole in the beard, which is why this path is always wrapped in a group that sets
    // that rule.
    const std::string full =
        "M37.500 64C42 74 48 76 54 75C60 72 68 72 74 75C80 76 86 74 90.500 64C92 86 80 99 64 99S36 86 37.500 "
        "64ZM55 79C54 89 74 89 73 79C68 77 60 77 55 79Z";
    switch (kind) {
        case 0: return "<g fill-rule=\"evenodd\">" + Shape(person.hair, full) + "</g>";
        // The same shape, but faint enough for the skin to show through, like stubble.
        case 1: return Faint(0.28f, "<g fill-rule=\"evenodd\">" + Shape(person.hair, full) + "</g>");
        case 2:
            return Shape(person.hair,
                         "M52 79C54 74 62 73 64 75C66 73 74 74 76 79C72 78 68 77 64 78C60 77 56 78 52 79Z");
        case 3:
            return Shape(person.hair, "M57 87C60 85.500 68 85.500 71 87C71 96 68 99 64 99S57 96 57 87Z") +
                   Shape(person.hair,
                         "M54 78C57 74.500 62 74 64 75C66 74 71 74.500 74 78C68 76.500 60 76.500 54 78Z");
        // DrawPortrait passes 0 to 6, so three kinds out of seven end here without a beard.
        default: return "";
    }
}

std::string Glasses(int kind) {
    switch (kind) {
        case 0:
            // The bridge and both side pieces are one path across the face, so they are not
            // mirrored. The glass has an opacity of 22 in hex, about an eighth, and leaves the
            // eyes visible.
            return OnBothSides(
                       "<circle cx=\"53\" cy=\"62\" r=\"8.500\" fill=\"#FFFFFF22\" stroke=\"#2A2420\" "
                       "stroke-width=\"2\"/>") +
                   Line("#2A2420", 2, "M61.500 61Q64 59 66.500 61M44.500 61L38 59M83.500 61L90 59");
        case 1:
            return OnBothSides(
                       "<rect x=\"43\" y=\"55.500\" width=\"18\" height=\"13\" rx=\"3\" fill=\"#FFFFFF22\" "
                       "stroke=\"#8C2F2A\" stroke-width=\"2.400\"/>") +
                   Line("#8C2F2A", 2.4f, "M61 60H67M43 60L38 58.500M85 60L90 58.500");
        default:
            // These glasses are opaque and hide the eyes drawn before them. The bluish shine is
            // mirrored along with them.
            return OnBothSides(Shape("#1C1B22", "M42 56H62C62 68 57 71 52 71S42 67 42 56Z") +
                               Faint(0.35f, Shape("#9CC9FF", "M45 58H52L47 66C45.500 64 45 61 45 58Z"))) +
                   Line("#1C1B22", 2.4f, "M60 57.500H68M43 57L38 58M85 57L90 58");
    }
}

// ---------------------------------------------------------------- hair

struct Hair {
    // Two layers, as hair lies both behind and in front of a head: "behind" is painted before the
    // clothes and the face, "before" after them. Either may be empty.
    std::string behind, before;
};

std::string Curls(const std::string& colour, float middle, float reach, float radius, float from, float to,
                  int count) {
    std::string curls;
    for (int i = 0; i < count; ++i) {
        // Spreads the curls evenly from one angle to the other, both included, so count must be at
        // least 2 or this divides by zero. Degrees run from the right over the top: from 15 to 165
        // with 9 curls, they are 18.75 apart and the fifth is at 90.
        const float turn = Lerp(from, to, static_cast<float>(i) / static_cast<float>(count - 1)) * kPi / 180;
        // The sine is subtracted because y grows downwards in SVG. With middle 60 and reach 27,
        // the curl at 90 degrees lies at 64, 33.
        curls += Disc(colour, 64 + reach * std::cos(turn), middle - reach * std::sin(turn), radius);
    }
    return curls;
}

Hair HairOf(const Person& person) {
    const std::string& c = person.hair;
    const std::string shine = "#FFFFFF";
    // Close hair that follows the skull and leaves the forehead open. Several styles of both
    // switches build on it.
    const std::string cap = Shape(
        c,
        "M36 60C31 32 46 18 64 18S97 32 92 60L89 58C89 48 85 42 80 39C70 36 58 36 48 39C43 42 39 48 39 58Z");
    // Each case returns, the default too, so a woman never gets as far as the men's styles below.
    if (person.isWoman) switch (person.style) {
            case 0:  // long, parted in the middle
                return {
                    Shape(c,
                          "M31 62C27 28 44 15 64 15S101 28 97 62C97 80 100 96 103 110H25C28 96 31 80 31 62Z"),
                    Shape(c,
                          "M64 31C52 33 44 45 39 66L34 68C30 34 46 16 64 16S98 34 94 68L89 66C84 45 76 33 64 "
                          "31Z") +
                        Faint(0.16f, Line(shine, 3, "M46 32C50 26 55 23 60 21"))};
            case 1:  // to the chin, with a fringe
                return {
                    Shape(c, "M31 58C28 28 44 15 64 15S100 28 97 58C98 72 98 82 94 90H34C30 82 30 72 31 58Z"),
                    Shape(c, "M35 66C31 32 46 16 64 16S97 32 93 66L89 64V49C74 46 54 46 39 49V64Z") +
                        Faint(0.16f, Line(shine, 3, "M44 34C54 28 74 28 84 34"))};
            case 2:  // a bun
                return {Disc(c, 64, 13, 12),
                        cap + Faint(0.16f, Line(shine, 2.5f, "M50 27C58 23 70 23 78 27"))};
            case 3:  // round and curly
                return {Disc(c, 64, 46, 39) + Curls(c, 46, 36, 9, -40, 220, 17),
                        Curls(c, 60, 27, 7, 15, 165, 9)};
            case 4:  // a ponytail over the shoulder
                return {Shape(c, "M84 30C108 34 108 70 102 112C96 118 88 114 88 108C94 80 92 56 80 44Z"),
                        Shape(c,
                              "M36 60C31 32 46 17 64 17S97 32 92 60L89 58C88 48 84 40 74 34C64 44 48 46 40 "
                              "48L39 58Z")};
            case 5:  // waves
                return {
                    Shape(c,
                          "M31 58C27 28 44 14 64 14S101 28 97 58C105 68 95 78 103 88C108 98 100 108 96 "
                          "112H32C28 108 20 98 25 88C33 78 23 68 31 58Z"),
                    Shape(c,
                          "M35 68C30 34 44 15 66 15S98 34 93 68L90 64C90 50 84 38 76 28C66 42 46 46 39 64Z") +
                        Faint(0.16f, Line(shine, 3, "M48 34C56 32 64 28 70 22"))};
            case 6:  // short
                return {"", Shape(c,
                                  "M36 66C29 32 44 15 66 15S99 32 92 64L89 58C89 50 87 44 82 38C72 44 54 48 "
                                  "42 50C40 54 39 60 39 66Z")};
            // Only one plait is written down, as four discs that get narrower with a tie at the
            // end; the mirror makes the other.
            case 7:  // plaits
                return {"", Shape(c,
                                  "M64 31C52 33 44 42 39 58L35 60C31 32 46 17 64 17S97 32 93 60L89 58C84 42 "
                                  "76 33 64 31Z") +
                                OnBothSides(Disc(c, 34, 72, 6, 8) + Disc(c, 32, 84, 6, 8) +
                                            Disc(c, 31, 96, 5.5f, 8) + Disc(c, 31, 107, 5, 7) +
                                            Shape(person.trim, "M26 110H36V114H26Z"))};
            // Style 8. The back layer hangs behind the shoulders, and the front one has an opening
            // for the face, cut by the even-odd rule. The cloth has the trim's colour, and the
            // hair's colour isn't used at all.
            default:  // a headscarf
                return {Shape(person.trim,
                              "M64 12C32 12 27 46 31 74C30 92 24 104 34 114H94C104 104 98 92 97 74C101 46 96 "
                              "12 64 12Z"),
                        "<g fill-rule=\"evenodd\">" +
                            Shape(person.trim,
                                  "M64 13C34 13 28 46 32 74C34 94 46 106 64 106S94 94 96 74C100 46 94 13 64 "
                                  "13ZM64 33C80 33 88 44 88 62S78 94 64 94S40 80 40 62S48 33 64 33Z") +
                            "</g>" +
                            Faint(0.18f,
                                  Line("#000000", 2, "M40 44C48 26 78 24 88 42M42 88C50 104 80 106 92 84"))};
        }
    switch (person.style) {
        case 0: return {"", cap};
        case 1:  // parted at the side
            return {"", Shape(c,
                              "M36 60C30 34 44 15 66 15C90 15 98 34 92 60L89 57C88 48 86 44 82 40C70 44 56 "
                              "42 48 33C46 42 40 46 39 58Z") +
                            Faint(0.16f, Line(shine, 2.5f, "M54 26C64 22 76 24 84 32"))};
        case 2: return {"", cap + Curls(c, 52, 28, 8, 5, 175, 11)};
        // There is no hair to draw, only a soft shine on the skull. A hat that covers hair leaves
        // this out as well.
        case 3: return {"", Faint(0.5f, Disc(shine, 54, 35, 7, 3.5f))};  // bald
        case 4:
            // Slightly see-through, so that the skin makes it look closely cropped.
            return {"", Faint(0.75f, Shape(c,
                                           "M37 58C34 34 48 24 64 24S94 34 91 58C89 48 86 42 80 39C70 36 58 "
                                           "36 48 39C42 42 39 48 37 58Z"))};
        case 5:  // combed up
            return {"", Shape(c,
                              "M36 58C32 40 38 32 42 26C48 11 72 7 88 16C99 23 95 42 92 58L89 56C88 46 84 40 "
                              "79 37C66 40 54 39 46 39C41 43 40 48 39 56Z") +
                            Faint(0.16f, Line(shine, 2.5f, "M50 25C58 17 72 15 82 20"))};
        case 6:  // to the shoulders
            return {
                Shape(c, "M32 60C28 30 44 15 64 15S100 30 96 60C98 78 98 92 94 100H34C30 92 30 78 32 60Z"),
                Shape(
                    c,
                    "M58 30C49 34 43 46 39 66L34 68C30 34 46 16 64 16S98 34 94 68L89 66C87 47 76 34 58 30Z")};
        case 7:
            return {Disc(c, 64, 42, 33) + Curls(c, 42, 30, 8, -20, 200, 15), Curls(c, 58, 26, 6, 20, 160, 9)};
        default:  // tied up
            return {Disc(c, 64, 14, 8), cap};
    }
}

// It is seen below a hat.
bool HangsDown(const Person& person) {
    // Tied to the numbers in HairOf: among women only the bun and the short hair vanish under a
    // hat, among men only style 6 stays visible. A new or moved style has to be entered here too.
    return person.isWoman ? person.style != 2 && person.style != 6 : person.style == 6;
}

// Kinds 0 and 1 cover the hair and 2 doesn't. DrawPortrait relies on these numbers when it decides
// whether to draw the hair.
std::string Hat(const Person& person, int kind) {
    switch (kind) {
        case 0:  // a cap
            return Shape(person.trim, "M34 44C32 22 46 10 64 10S96 22 94 44Z") +
                   Shape(
                       person.cloth,
                       "M32 42C46 34 82 34 96 42C102 46 100 51 94 50C80 44 48 44 34 50C28 51 26 46 32 42Z") +
                   Disc(person.cloth, 64, 26, 6);
        case 1:  // a woollen hat
            return Shape(person.trim, "M34 42C32 18 46 7 64 7S96 18 94 42Z") +
                   Shape(person.cloth, "M32 36H96V48H32Z") + Disc(person.cloth, 64, 7, 6) +
                   Faint(0.2f, Line("#000000", 2, "M42 38V46M52 38V46M62 38V46M72 38V46M82 38V46"));
        default:  // headphones
            return Line("#24222A", 5, "M32 62C28 26 44 10 64 10S100 26 96 62") +
                   OnBothSides(Disc(person.trim, 32, 66, 7, 11) + Disc("#24222A", 35, 66, 4, 9));
    }
}

// The dice are used in a fixed sequence, so a draw that is added, removed or moved changes what
// comes after it in the portraits. Traits worked out from the number alone are not touched by
// that.
std::string DrawPortrait(int number) {
    // The number alone makes the seed: 0 gives 17 and 1 gives 7936.
    Dice dice(static_cast<uint32_t>(number * 7919 + 17));
    // An even number and the odd one after it are a pair, a woman and a man: 6 and 7 both belong
    // to pair 3.
    const int pair = number / 2;
    Person person;
    person.isWoman = number % 2 == 0;
    // Steps of 5 through 6 skins meet each one once in six pairs, and the man is two further on
    // than the woman. In pair 3, number 6 gets 15 % 6 = 3 and number 7 gets 17 % 6 = 5.
    const int tone = (pair * 5 + number % 2 * 2) % 6;
    person.skin = kSkins[tone];
    person.hair = tone >= 3 ? Pick(dice, kDarkHair) : Pick(dice, kAnyHair);
    // For the darker skins the pair decides and no draw is taken, so the dice stand one draw
    // earlier from here on than for the others.
    person.eyes = tone >= 3 ? kEyes[static_cast<size_t>(pair % 2)] : Pick(dice, kEyes);
    const size_t cloth = static_cast<size_t>(number * 2 + pair) % kCloth.size();
    person.cloth = kCloth[cloth];
    // The trim is 1 to 7 places after the cloth among nine colours, so the two never match. Number
    // 7 has cloth 17 % 9 = 8 and trim (8 + 1 + 3) % 9 = 3.
    person.trim = kCloth[(cloth + 1 + static_cast<size_t>(pair % 7)) % kCloth.size()];
    person.style = pair % 9;

    const bool wearsScarf = person.isWoman && person.style == 8;
    const Hair hair = HairOf(person);
    // -1 stands for no hat. The scarf is tested first, so its wearer takes no draw here. The
    // factor of 2.99 keeps the kind at 0 to 2 even for a draw of 1; the other choices below do the
    // same.
    const int hat = !wearsScarf && Chance(dice, 0.25f) ? static_cast<int>(dice.Unit() * 2.99f) : -1;
    std::string head = Face(person, static_cast<int>(dice.Unit() * 3.99f));
    head += Faint(0.6f, Shape(person.skin.shade, "M65 62L69 73C67 75.500 62 75.500 59.500 73.500H64Z"));
    // The chance is drawn for everyone, before the skin is looked at. Six more draws, for the
    // heights of the spots, follow only when both hold.
    if (Chance(dice, 0.2f) && tone < 2)
        for (const float x : {44.0f, 48.0f, 52.0f, 76.0f, 80.0f, 84.0f})
            head += Faint(0.5f, Disc("#A4623A", x, 71 + 3 * dice.Unit(), 0.9f));
    // Chosen before the beard but drawn after it, so that the lips lie on top of the hair.
    const int mouth = static_cast<int>(dice.Unit() * 3.99f);
    if (!person.isWoman) head += Beard(person, static_cast<int>(dice.Unit() * 6.99f));
    head += Mouth(person, mouth) + Eyes(person, dice);
    const bool coversHair = hat == 0 || hat == 1, isLong = HangsDown(person);
    // Short hair is left out under a cap or a woollen hat, where it would stick out. Long hair
    // stays, and the hat is painted over its top.
    if (!coversHair || isLong) head += hair.before;
    // Comes after eyes and hair, so the side pieces lie over the strands at the temples.
    if (Chance(dice, 0.28f)) head += Glasses(static_cast<int>(dice.Unit() * 2.99f));
    if (hat >= 0) head += Hat(person, hat);
    // Small rings just below the ears, whose lower end is at 72.5. They are left out with the
    // scarf, which covers that place.
    if (person.isWoman && !wearsScarf && Chance(dice, 0.4f))
        head += OnBothSides(Disc("#F2C94C", 36.5f, 75, 2));

    const float tilt = Lerp(-5, 5, dice.Unit()), wide = Lerp(0.93f, 1.04f, dice.Unit()),
                high = Lerp(0.95f, 1.03f, dice.Unit());
    // Turns and stretches about the point 64, 96 at the neck, so the head leans without coming off
    // the shoulders. SVG applies the steps from right to left: move that point to the origin,
    // scale, rotate, move back.
    const auto tilted = [&](const std::string& drawing) {
        return Format(
            "<g transform=\"translate(64 96) rotate({0}) scale({1} {2}) translate(-64 -96)\">{3}</g>", tilt,
            wide, high, drawing);
    };
    // Hair behind, then clothes, then the head. Both layers of hair go through the same tilt and
    // stay joined, while the shoulders remain upright.
    const std::string figure = tilted(coversHair && !isLong ? "" : hair.behind) +
                               Clothes(person, static_cast<int>(dice.Unit() * 4.99f)) + tilted(head);
    // The figure is enlarged but the background isn't. The shift of -7.5 keeps it in the middle:
    // 64 becomes 64 * 1.115 - 7.5, about 63.9.
    return "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"128\" height=\"128\" viewBox=\"0 0 128 128\">" +
           Behind(dice, number) + "<g transform=\"translate(-7.5 2) scale(1.115)\">" + figure + "</g></svg>";
}

}  // namespace

void WritePortraits(Output& output) {
    // The drivers use numbers 0 to 59, so 61 can't repeat one of their numbers. Being odd, it
    // draws a man, and pair 30 gives him style 30 % 9 = 3.
    constexpr int kPortraits = 60, kDeveloper = 61;
    std::string folder = (std::filesystem::temp_directory_path() / "portraits-XXXXXX").string();
    if (!mkdtemp(folder.data())) throw ContentError("no folder can be made for portraits");
    // The two files are used again for each portrait, so the portraits have to be made one after
    // another.
    const std::string drawing = folder + "/drawing.svg", target = folder + "/picture.png";
    const auto write = [&](const std::string& socialId, int number) {
        ReplaceFile(drawing, DrawPortrait(number));
        // Each size is rendered from the drawing itself, at a zoom of 0.5 and 1, rather than
        // shrunk from the larger picture.
        for (const int pixels : {64, 128})
            output.Write(Format("textures/portrait_{0}_{1}.png", socialId, pixels),
                         ToPng(Render(drawing, target, static_cast<float>(pixels) / 128)));
    };
    for (int number = 0; number < kPortraits; ++number) write(Format("driver_{0}", number), number);
    write("developer", kDeveloper);
    // Only after the last portrait, as each call of write needs the folder.
    std::filesystem::remove_all(folder);
}

}  // namespace torvex::generator
