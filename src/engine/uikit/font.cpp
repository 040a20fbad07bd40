/*
 * Loads font files for FreeType, which draws, and HarfBuzz, which shapes, and chooses a face for
 * each character. A font only names its files; their faces are loaded when first asked for and
 * come from one cache that all fonts share. A file that fails leaves an empty place, which the
 * searches skip.
 */
#include "engine/uikit/font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include <hb-ot.h>

#include <filesystem>

#include "core/files.h"
#include "core/log.h"
#include "engine/uikit/localisation/texts.h"

namespace torvex {
namespace {

// Made at the first use and not shut down here, so faces in the cache can still be released when
// the program ends.
FT_Library Library() {
    static const FT_Library library = [] {
        FT_Library made = nullptr;
        if (FT_Init_FreeType(&made) != 0) throw Error("FreeType doesn't start");
        return made;
    }();
    return library;
}

// Fonts that the game brings along come first, then the system's.
std::string FindFontFile(const std::string& file) {
    namespace fs = std::filesystem;
    // The lookup goes by the name without its extension, so the end is compared to refuse a file
    // of another type.
    if (const std::string own = Resources::PathOf("fonts", fs::path(file).stem().string());
        !own.empty() && own.ends_with(file))
        return own;
    // The folders are searched once, when a font is first missing among the game's own. If two
    // files share a name, the first one found stays.
    static const TextMap<std::string> known = [] {
        TextMap<std::string> paths;
        for (const char* folder : {"/usr/share/fonts", "/usr/local/share/fonts"})
            for (const std::string& path : FilesBelow(folder))
                paths.emplace(fs::path(path).filename().string(), path);
        return paths;
    }();
    const auto found = known.find(file);
    return found == known.end() ? "" : found->second;
}

const FontFace* FaceOfLanguage() {
    const std::string& file = LocalizationSettings::Get().FontNameOf(Languages::Current());
    return file.empty() ? nullptr : FontFace::Load(file).get();
}

}  // namespace

DESCRIBE(Font, DataAsset) { FIELDS(files, weights, tracking, line, features, bold); }

std::shared_ptr<FontFace> FontFace::Load(const std::string& file) {
    static TextMap<std::shared_ptr<FontFace>> loaded;
    // The empty entry is made before loading, so a file that fails gives null from then on,
    // without a second attempt or log line.
    const auto [place, isNew] = loaded.try_emplace(file);
    if (!isNew) return place->second;

    auto face = std::make_shared<FontFace>();
    // Both libraries read these bytes in place, so they must stay unchanged as long as the face
    // lives.
    face->m_bytes = ReadFile(FindFontFile(file)).value_or("");
    const auto size = static_cast<long>(face->m_bytes.size());
    if (size == 0 || FT_New_Memory_Face(Library(), reinterpret_cast<const FT_Byte*>(face->m_bytes.data()),
                                        size, 0, &face->drawer) != 0) {
        LogError("the font " + file + (size == 0 ? " isn't installed" : " can't be read"));
        return nullptr;
    }
    hb_blob_t* blob = hb_blob_create(face->m_bytes.data(), static_cast<unsigned>(face->m_bytes.size()),
                                     HB_MEMORY_MODE_READONLY, nullptr, nullptr);
    hb_face_t* tables = hb_face_create(blob, 0);
    face->shaper = hb_font_create(tables);
    face->unitsPerSize = static_cast<float>(hb_face_get_upem(tables));
    // The font holds its own reference to the tables, and they hold the blob, so the local
    // references can go.
    hb_face_destroy(tables);
    hb_blob_destroy(blob);

    hb_font_extents_t extents;
    if (hb_font_get_h_extents(face->shaper, &extents)) {
        face->ascent = static_cast<float>(extents.ascender) / face->unitsPerSize;
        // HarfBuzz gives the descender as negative below the baseline, hence the sign: -200 of
        // 1000 units becomes 0.2. A font without extents keeps the defaults.
        face->descent = static_cast<float>(-extents.descender) / face->unitsPerSize;
    }
    return place->second = face;
}

// Runs before the bytes are destroyed, which both handles still need. Either may be null after a
// failed load.
FontFace::~FontFace() {
    if (shaper) hb_font_destroy(shaper);
    if (drawer) FT_Done_Face(drawer);
}

bool FontFace::Has(uint32_t codePoint) const {
    hb_codepoint_t glyph = 0;
    return hb_font_get_nominal_glyph(shaper, codePoint, &glyph) && glyph != 0;
}

Shared<Font> Font::FromFile(const std::string& path) {
    const Shared<Font> font = DataAsset::FromFile(path).As<Font>();
    if (!font) throw ContentError("line 1: \"Font:\" is expected");
    return font;
}

// Fills the list in file order up to the index, which must be below the number of files. A failed
// file keeps its null place, so the indices go on matching.
const FontFace* Font::Face(size_t index) const {
    while (m_faces.size() <= index) m_faces.push_back(FontFace::Load(files[m_faces.size()]));
    return m_faces[index].get();
}

const FontFace* Font::MainFace() const {
    for (size_t i = 0; i < files.size(); ++i)
        if (const FontFace* face = Face(i)) return face;
    return nullptr;
}

// Falls back to the main face even if it lacks the character, so null comes back only when none of
// the files loads.
const FontFace* Font::FaceFor(uint32_t codePoint) const {
    if (const FontFace* face = MainFace(); !face || face->Has(codePoint)) return face;
    if (const FontFace* face = FaceOfLanguage(); face && face->Has(codePoint)) return face;
    for (size_t i = 0; i < files.size(); ++i)
        if (const FontFace* face = Face(i); face && face->Has(codePoint)) return face;
    return MainFace();
}

// Compares addresses, which works because the cache gives one face per file name. A face without a
// weight, such as the language's own, gets 0.
float Font::WeightOf(const FontFace& face) const {
    for (size_t i = 0; i < std::min(files.size(), weights.size()); ++i)
        if (Face(i) == &face) return weights[i];
    return 0;
}

Shared<Font> Font::Bold() const { return bold.empty() ? nullptr : Resources::Load<Font>(bold); }

}  // namespace torvex
