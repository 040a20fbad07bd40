/*
 * Renders SVG drawings with an outside program, packs them into large textures and writes a
 * sprite's text for each. WriteUiPictures runs the steps in a fixed order: find the drawings,
 * render them, fill in sizes and hidden colours, pack and describe them picture by picture, then
 * add the aliases. A Drawing is handed from step to step and gains its pixels and its place on the
 * way. Render can also be called by itself for a single drawing.
 */
#include "generator/ui/atlases.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>

#include "core/files.h"
#include "core/format.h"
#include "core/math.h"
#include "core/png.h"
#include "core/yaml.h"
#include "generator/forms/parallel.h"

// POSIX leaves it to the program to declare this. Render hands it on, so that the child runs with
// the same environment.
extern char** environ;

namespace torvex::generator {
namespace {

namespace fs = std::filesystem;

// Rendering multiplies by this, and WriteUiPictures divides by it to get a size in units back from
// pixels.
constexpr int kPixelsPerUnit = 2;
// Each picture has the full width, but only as much height as its rows need. What would pass the
// greatest height goes to a further page.
constexpr int kWidth = 2048, kMostHeight = 4096;
constexpr int kEdge = 4;  // pixels round each drawing that repeat its edge, so that no neighbour shines in

// Drawings that are seen together lie in one picture.
const std::map<std::string, std::string>& PictureOfGroup() {
    // A group that isn't listed here is no error: FindDrawings leaves its drawings in "ui_things".
    static const std::map<std::string, std::string> pictures = {{"icons", "ui"},
                                                                {"buttons", "ui"},
                                                                {"plates", "ui"},
                                                                {"stripes", "ui"},
                                                                {"roundels", "ui"},
                                                                {"tiers", "ui"},
                                                                {"tabs", "ui"},
                                                                {"cards", "ui"},
                                                                {"bars", "ui"},
                                                                {"badges", "ui"},
                                                                {"top bar", "ui"},
                                                                {"controls", "ui"},
                                                                {"light and shade", "ui"},
                                                                {"race display", "ui_race"},
                                                                {"loading patterns", "ui_race"},
                                                                {"map", "ui_events"},
                                                                {"places", "ui_events"},
                                                                {"club badges", "ui_events"},
                                                                {"people", "ui_people"},
                                                                {"bosses", "ui_bosses"},
                                                                {"race art", "ui_entry"},
                                                                {"event banners", "ui_event_banners"},
                                                                {"event places", "ui_event_places"},
                                                                {"event prizes", "ui_event_prizes"},
                                                                {"race help", "ui_entry"},
                                                                {"help", "ui_help"},
                                                                {"poster 1", "ui_poster_1"},
                                                                {"poster 2", "ui_poster_2"},
                                                                {"poster 3", "ui_poster_3"},
                                                                {"flight", "ui_flight"},
                                                                {"car classes", "ui_classes"}};
    return pictures;
}

// Filled in stages: FindDrawings gives the names and numbers, RenderAll the pixels, Pack the
// place. A size of zero means that none was stated, until WriteUiPictures works it out. Size and
// border are in the drawing's units, while x, y, Width and Height are in pixels of the texture.
struct Drawing {
    std::string name, file, picture;
    Vector2 size{0};
    Vector4 border{0};  // left, bottom, right, top
    Pixels pixels;
    int x = 0, y = 0;  // of its edge
    int Width() const { return pixels.width + 2 * kEdge; }
    int Height() const { return pixels.height + 2 * kEdge; }
};

// Takes four numbers at most and leaves those that aren't given at 0, so a size of two fills only
// x and y. Text that isn't a number makes std::stof throw.
Vector4 Numbers(const Yaml& from) {
    Vector4 numbers(0);
    for (size_t i = 0; i < std::min<size_t>(from.items.size(), 4); ++i)
        numbers[static_cast<int>(i)] = std::stof(from.items[i].text);
    return numbers;
}

// Names have to differ across the list and the icons folder, because a name is also the rendered
// file's name and the key of the sprite.
std::vector<Drawing> FindDrawings(const std::string& folder) {
    std::vector<Drawing> drawings;
    const std::string list = folder + "/sprites.json";
    const Yaml file = ParseYaml(ReadFile(list).value_or(""), list);
    const Yaml* sprites = file.Find("sprites");
    if (!sprites) throw ContentError(list + ": there are no sprites");
    for (const auto& [name, sprite] : sprites->entries) {
        Drawing drawing{name, folder + "/sprites/" + name + ".svg", "ui_things"};
        const auto picture = PictureOfGroup().find(sprite.Find("group") ? sprite.Find("group")->text : "");
        if (picture != PictureOfGroup().end()) drawing.picture = picture->second;
        if (const Yaml* size = sprite.Find("size")) drawing.size = Vector2(Numbers(*size));
        if (const Yaml* border = sprite.Find("border")) {
            const Vector4 b = Numbers(*border);  // left, top, right, bottom
            // The list goes round from the left by way of the top, a Drawing by way of the bottom:
            // 1, 2, 3, 4 becomes 1, 4, 3, 2.
            drawing.border = {b.x, b.w, b.z, b.y};
        }
        drawings.push_back(std::move(drawing));
    }
    // Icons aren't in the list: the file's name is the sprite's name and the size is 48 units. The
    // folder may be read in any order, since Pack sorts by height and name.
    for (const auto& icon : fs::directory_iterator(folder + "/icons"))
        drawings.push_back({icon.path().stem().string(), icon.path().string(), "ui", Vector2(48)});
    return drawings;
}

void RenderAll(std::vector<Drawing>& drawings) {
    std::string folder = (fs::temp_directory_path() / "drawings-XXXXXX").string();
    // mkdtemp puts the real name in place of the X's, inside the string itself, so folder is right
    // from here on.
    if (!mkdtemp(folder.data())) throw ContentError("no folder can be made for rendered drawings");
    // Each run of indexes writes only to its own drawings and to files named after them, so the
    // workers need no lock.
    InParallel(int(drawings.size()), [&](int first, int last) {
        for (size_t i = size_t(first); i < size_t(last); ++i)
            drawings[i].pixels =
                Render(drawings[i].file, folder + "/" + drawings[i].name + ".png", kPixelsPerUnit);
    });
    fs::remove_all(folder);
}

// Gives unseen pixels the colour of their seen neighbours: smoothed edges mix with what stands beside them.
void SpreadColours(Pixels& picture) {
    std::vector<uint8_t> isKnown(picture.rgba.size() / 4);
    // Any alpha above zero counts as seen, however faint.
    for (size_t i = 0; i < isKnown.size(); ++i) isKnown[i] = picture.rgba[i * 4 + 3] > 0;
    for (int round = 0; round < kEdge; ++round) {
        // Neighbours are looked up in the state before the round, so colour moves exactly one
        // pixel further in each round, and kEdge pixels in all. Without the copy it would run on
        // to the right and downwards within a single round.
        const std::vector<uint8_t> before = isKnown;
        for (int y = 0; y < picture.height; ++y)
            for (int x = 0; x < picture.width; ++x) {
                const size_t at = size_t(y) * size_t(picture.width) + size_t(x);
                if (before[at]) continue;
                int sum[3] = {}, count = 0;
                for (const auto& [dx, dy] : {std::pair{-1, 0}, {1, 0}, {0, -1}, {0, 1}}) {
                    const int nx = x + dx, ny = y + dy;
                    if (nx < 0 || ny < 0 || nx >= picture.width || ny >= picture.height) continue;
                    if (!before[size_t(ny) * size_t(picture.width) + size_t(nx)]) continue;
                    for (int c = 0; c < 3; ++c) sum[c] += picture.At(nx, ny)[c];
                    ++count;
                }
                if (count == 0) continue;
                // The mean of the known neighbours, rounded down: reds of 100 and 201 give 150.
                // Alpha is left alone, so the pixel stays unseen.
                for (int c = 0; c < 3; ++c) picture.At(x, y)[c] = static_cast<uint8_t>(sum[c] / count);
                isKnown[at] = 1;
            }
    }
}

// Rows of like height, the highest first. True for those that found room.
std::vector<bool> Pack(std::vector<Drawing*>& drawings, int& height) {
    // The heights are compared crosswise and the names straight, which puts higher drawings first
    // and sorts equal heights by name. The caller's list itself is reordered, and the answers
    // follow the new order.
    std::stable_sort(drawings.begin(), drawings.end(), [](const Drawing* a, const Drawing* b) {
        return std::pair(b->Height(), a->name) < std::pair(a->Height(), b->name);
    });
    std::vector<bool> hasRoom;
    int x = 0, y = 0, row = 0;
    for (Drawing* drawing : drawings) {
        // With drawings 1000 wide and 108 high, two fill a row up to 2000; the third would end at
        // 3000, so it starts the next row at y = 108.
        if (x + drawing->Width() > kWidth) {
            x = 0;
            y += row;
            row = 0;
        }
        // One that doesn't fit is passed over without ending the loop, because a lower one further
        // on may still have room.
        const bool fits = y + drawing->Height() <= kMostHeight;
        hasRoom.push_back(fits);
        if (!fits) continue;
        drawing->x = x;
        drawing->y = y;
        x += drawing->Width();
        row = std::max(row, drawing->Height());
        // Set only when something is placed, so a row that was opened in vain adds nothing, and a
        // height of 0 tells MakePicture that nothing fitted.
        height = y + row;
    }
    return hasRoom;
}

void Copy(const Drawing& drawing, Pixels& to) {
    for (int y = 0; y < drawing.Height(); ++y)
        for (int x = 0; x < drawing.Width(); ++x) {
            // Clamping repeats the outermost pixels in the edge. For a drawing 10 wide, x runs
            // from 0 to 17: 0 to 4 read column 0, and 13 to 17 read column 9.
            const uint8_t* pixel = drawing.pixels.At(std::clamp(x - kEdge, 0, drawing.pixels.width - 1),
                                                     std::clamp(y - kEdge, 0, drawing.pixels.height - 1));
            std::copy_n(pixel, 4, to.At(drawing.x + x, drawing.y + y));
        }
}

// Of what stretches between the borders, at its corners: lower left, lower right, upper left, upper right. None when
// there is more to it than a plain colour or a gradient.
std::vector<Colour> ColoursOfMiddle(const Drawing& drawing) {
    const Pixels& pixels = drawing.pixels;
    // From units to pixels: a border of 10 in a drawing 48 units and 96 pixels wide is 20 pixels.
    // The size must not be zero by now.
    const auto column = [&](float at) { return int(at * float(pixels.width) / drawing.size.x); };
    const auto row = [&](float at) { return int(at * float(pixels.height) / drawing.size.y); };
    // First and last column of the middle, both included: 96 pixels with borders of 20 give 20 to
    // 75.
    const int left = column(drawing.border.x), right = pixels.width - column(drawing.border.z) - 1;
    const int top = row(drawing.border.w), bottom = pixels.height - row(drawing.border.y) - 1;
    if (drawing.border == Vector4(0) || left > right || top > bottom) return {};

    const auto at = [&](int x, int y) {
        const uint8_t* const pixel = pixels.At(x, y);
        return Vector4(pixel[0], pixel[1], pixel[2], pixel[3]);
    };
    std::vector corners{at(left, bottom), at(right, bottom), at(left, top), at(right, top)};
    // Hardly any colour is left of what is nearly clear.
    const Vector4 strongest = *std::ranges::max_element(corners, {}, &Vector4::w);
    // A nearly clear corner takes the colour of the most opaque one and keeps its own alpha, so
    // that its unreliable colour doesn't spoil the gradient.
    for (Vector4& corner : corners)
        if (corner.w < 32) corner = Vector4(Vector3(strongest), corner.w);
    for (int y = top; y <= bottom; ++y)
        for (int x = left; x <= right; ++x) {
            const float across = right > left ? float(x - left) / float(right - left) : 0;
            const float up = bottom > top ? float(bottom - y) / float(bottom - top) : 0;
            // The colour that a gradient between the four corners would have here. A middle only
            // one pixel wide or high uses 0 for that direction, which avoids dividing by zero.
            const Vector4 mixed = glm::mix(glm::mix(corners[0], corners[1], across),
                                           glm::mix(corners[2], corners[3], across), up);
            // Differences in colour weigh as much as the pixel is opaque, those in alpha weigh in
            // full. A red that is off by 40 counts as about 1.6 at alpha 10 and passes, but as 40
            // at alpha 255 and fails.
            const Vector4 off = glm::abs(mixed - at(x, y)) * Vector4(Vector3(at(x, y).w / 255), 1);
            constexpr float kUnseen = 2;
            if (std::max({off.x, off.y, off.z, off.w}) > kUnseen) return {};
        }
    std::vector<Colour> colours;
    for (const Vector4& c : corners) colours.push_back({c.x / 255, c.y / 255, c.z / 255, c.w / 255});
    return colours;
}

std::string Describe(const Drawing& drawing, const std::string& picture, int height) {
    // The edge is left out of the sprite: a drawing placed at x = 0 starts at 4 / 2048. The whole
    // page's height is needed, so this can run only after Pack.
    const Vector2 whole(kWidth, height), low(drawing.x + kEdge, drawing.y + kEdge);
    const Vector2 from = low / whole,
                  to = (low + Vector2(drawing.pixels.width, drawing.pixels.height)) / whole;
    std::string text =
        Format("Sprite:\n  texture: {0}\n  uv: [{1:F7}, {2:F7}, {3:F7}, {4:F7}]\n  size: [{5}, {6}]\n",
               picture, from.x, from.y, to.x, to.y, drawing.size.x, drawing.size.y);
    const Vector4& b = drawing.border;
    if (b != Vector4(0)) text += Format("  border: [{0}, {1}, {2}, {3}]\n", b.x, b.y, b.z, b.w);
    std::string middle;
    for (const Colour& colour : ColoursOfMiddle(drawing))
        middle += Format("{0}\"{1}\"", middle.empty() ? "" : ", ", colour.ToHex());
    if (!middle.empty()) text += "  middle: [" + middle + "]\n";
    return text;
}

using Sprites = std::map<std::string, std::string>;  // their files' text, by name

// Fills page after page until no drawing is left. The first has the plain name, the next ones end
// in _2, _3 and so on.
void MakePicture(const std::string& name, std::vector<Drawing*> drawings, Output& output, Sprites& sprites) {
    for (int page = 1; !drawings.empty(); ++page) {
        const std::string file = page == 1 ? name : name + "_" + std::to_string(page);
        int height = 0;
        const std::vector<bool> hasRoom = Pack(drawings, height);
        // Without this the same drawings would come round for ever. After sorting, the front one
        // is the highest.
        if (height == 0) throw ContentError(drawings.front()->name + " is too large for a picture");
        Pixels picture(kWidth, height);
        std::vector<Drawing*> left;
        for (size_t i = 0; i < drawings.size(); ++i) {
            if (!hasRoom[i]) {
                left.push_back(drawings[i]);
                continue;
            }
            Copy(*drawings[i], picture);
            sprites[drawings[i]->name] = Describe(*drawings[i], file, height);
        }
        output.Write("textures/" + file + ".png", ToPng(picture));
        drawings = std::move(left);
    }
}

// Tables and code know some sprites by other names.
void AddAliases(const std::string& folder, Sprites& sprites) {
    const std::string list = folder + "/sprites.json";
    const Yaml file = ParseYaml(ReadFile(list).value_or(""), list);
    const Yaml* aliases = file.Find("pictureNames");
    if (!aliases) return;
    for (const auto& [name, source] : aliases->entries) {
        // Only the file's name without folder and ending counts: "a/coin.png" looks for "coin".
        const auto sprite = sprites.find(fs::path(source.text).stem().string());
        if (sprite == sprites.end())
            throw ContentError(list + ": " + name + " stands for " + source.text + ", which is no sprite");
        // The alias gets a copy of the text and so shows the same part of the same texture. No
        // pixels are stored twice.
        sprites[name] = sprite->second;
    }
}

}  // namespace

Pixels Render(const std::string& drawing, const std::string& target, float zoom) {
    const std::string factor = Format("{0}", zoom);
    // The words go to the program as they are, without a shell, so spaces in paths need no quotes.
    // The null pointer ends the list.
    const char* words[] = {"rsvg-convert",  "-z",   factor.c_str(), "-o", target.c_str(),
                           drawing.c_str(), nullptr};
    pid_t child = 0;
    int status = -1;
    // Looks the program up in PATH. Failure comes back as the result itself, not as -1.
    if (posix_spawnp(&child, words[0], nullptr, nullptr, const_cast<char**>(words), environ) != 0)
        throw ContentError("rsvg-convert, which renders drawings, can't be started");
    // The target is complete only once the child has ended. A status of 0 means that it ended by
    // itself and reported success.
    waitpid(child, &status, 0);
    if (status != 0) throw ContentError(drawing + " can't be rendered");
    return ReadPng(ReadFile(target).value_or(""));
}

void WriteUiPictures(Output& output, const std::string& folder) {
    std::vector<Drawing> drawings = FindDrawings(folder);
    RenderAll(drawings);
    // Holds pointers into drawings, so that vector must not grow or move while the pictures are
    // made.
    std::map<std::string, std::vector<Drawing*>> byPicture;
    for (Drawing& drawing : drawings) {
        // Needs the rendered pixels: 96 of them make 48 units.
        if (drawing.size == Vector2(0))
            drawing.size = Vector2(drawing.pixels.width, drawing.pixels.height) / float(kPixelsPerUnit);
        // Has to come before the packing, because Copy takes over the hidden colours and repeats
        // them in the edge.
        SpreadColours(drawing.pixels);
        byPicture[drawing.picture].push_back(&drawing);
    }
    Sprites sprites;
    for (auto& [name, group] : byPicture) MakePicture(name, std::move(group), output, sprites);
    // Aliases look up finished sprites, so all the pictures must be done first.
    AddAliases(folder, sprites);
    for (const auto& [name, text] : sprites) output.Write("sprites/" + name + ".yaml", text);
}

}  // namespace torvex::generator
