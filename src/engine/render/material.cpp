/*
 * Reads compiled shaders and material files, and keeps a material's values in step with the
 * renderer. A shader's package is walked block by block into one flat list of parameters, and a
 * table by PropertyID number leads from a name to its place in that list. A material holds one
 * value for each place, so its setters and getters look up the place first and then touch the
 * value. Setters of values end in Changed, which counts the write and passes it to the gpu layer
 * once the material has something there.
 */
#include "engine/render/material.h"

#include <cstring>
#include <sstream>

#include "core/files.h"
#include "core/log.h"
#include "core/yaml.h"
#include "engine/render/gpu.h"

namespace torvex {
namespace {

// "_MainColor" and "mainColor" are one name.
std::string PlainName(std::string_view name) {
    // Strips one underscore, then lowers the first letter unless the second character sorts before
    // 'a'. So "_MainColor" gives "mainColor", while "METALLIC_PAINT" keeps its capitals because of
    // the 'E'.
    if (name.starts_with('_')) name.remove_prefix(1);
    std::string plain(name);
    if (!plain.empty() && plain[0] >= 'A' && plain[0] <= 'Z' && !(plain.size() > 1 && plain[1] < 'a'))
        plain[0] = static_cast<char>(plain[0] - 'A' + 'a');
    return plain;
}

uint64_t g_writes = 0;

// A compiled shader is a row of blocks: eight letters, a size, bytes.
class Blocks {
public:
    explicit Blocks(std::string_view bytes) : m_rest(bytes) {}

    // Walks the blocks from the start and returns a view, not a copy, so the bytes must outlive
    // the result. A header takes 12 bytes: eight for the letters, four for the size.
    std::string_view Find(std::string_view letters) {
        std::string_view rest = m_rest;
        while (rest.size() >= 12) {
            uint32_t size;
            std::memcpy(&size, rest.data() + 8, sizeof size);
            // A size beyond what is left ends the walk, and the throw below reports it.
            if (size > rest.size() - 12) break;
            // The letters lie back to front in the file, hence the comparison from their end.
            if (std::equal(letters.rbegin(), letters.rend(), rest.begin())) return rest.substr(12, size);
            rest.remove_prefix(12 + size);
        }
        throw ContentError("this is no compiled shader");
    }

private:
    std::string_view m_rest;
};

// Reads fields in the order in which they lie. Past the end it gives empty texts and zeros, since
// Skip stops at what is left.
class Bytes {
public:
    explicit Bytes(std::string_view bytes) : m_rest(bytes) {}
    std::string Text() {
        const std::string text(m_rest.substr(0, m_rest.find('\0')));
        Skip(text.size() + 1);
        return text;
    }
    uint8_t Byte() {
        const uint8_t byte = m_rest.empty() ? 0 : static_cast<uint8_t>(m_rest[0]);
        Skip(1);
        return byte;
    }
    uint64_t Number() {
        uint64_t number = 0;
        std::memcpy(&number, m_rest.data(), std::min(m_rest.size(), sizeof number));
        Skip(sizeof number);
        return number;
    }

private:
    void Skip(size_t count) { m_rest.remove_prefix(std::min(count, m_rest.size())); }
    std::string_view m_rest;
};

using Kind = Shader::Parameter::Kind;
// The type byte from the file is the index: 0 to 3 give Bool, 5 gives Vector2. A type outside this
// table, apart from kMatrix, gets no parameter.
constexpr Kind kNumberKinds[] = {Kind::Bool,   Kind::Bool,    Kind::Bool,    Kind::Bool,
                                 Kind::Number, Kind::Vector2, Kind::Vector3, Kind::Vector4};
constexpr size_t kMatrix = 17;
constexpr Kind kTextureKinds[] = {Kind::Texture, Kind::Layers, Kind::Cube};

// Each version says for which surroundings it was compiled. Only lit surfaces heed lamps.
uint8_t FindLacks(Blocks& blocks) {
    constexpr uint8_t kFragments = 1, kBesideLamps = 2, kInHaze = 32;
    Bytes versions(blocks.Find("MAT_GLSL"));
    // Zero here sets the lamp bit from the start, so such a shader is never said to lack lamps.
    uint8_t known = Bytes(blocks.Find("MAT_SHAD")).Byte() ? 0 : kBesideLamps;
    for (uint64_t left = versions.Number(); left > 0; --left) {
        versions.Byte();  // the kind of device
        const uint8_t surroundings = versions.Byte();
        // Every record is read to its end, whether it counts or not, or the next one would start
        // at the wrong byte.
        if (versions.Byte() == kFragments) known |= surroundings;
        for (int i = 0; i < 4; ++i) versions.Byte();  // its place in the file
    }
    // A lit shader with fragment versions for 0 and 2 has known = 2, so only kHaze is returned.
    return static_cast<uint8_t>((known & kInHaze ? 0 : Shader::kHaze) |
                                (known & kBesideLamps ? 0 : Shader::kLamps));
}

// What a material's file gives for one parameter.
void Read(const Yaml& from, const std::string& name, Material& material) {
    const Shader& shader = *material.GetShader();
    const auto place = shader.Find(name);
    if (!place) throw ContentError("line " + std::to_string(from.line) + ": the shader has no " + name);
    const Kind kind = shader.Parameters()[*place].kind;
    if (kind == Kind::Texture || kind == Kind::Layers || kind == Kind::Cube) {
        material.Set(name, Resources::Load<Texture>(from.text));
    } else if (from.IsText() && from.text.starts_with('#')) {
        const auto colour = Colour::FromHex(from.text);
        if (!colour)
            throw ContentError("line " + std::to_string(from.line) + ": " + from.text + " is no colour");
        material.Set(name, *colour);
    } else if (kind == Kind::Bool) {
        // Any text but "true" is false, "1" included.
        material.Set(name, from.text == "true");
    } else {
        // The fourth number starts at 1, so a list of 0.2, 0.4, 0.6 becomes (0.2, 0.4, 0.6, 1).
        // Entries after the fourth are ignored.
        Vector4 value(0, 0, 0, 1);
        const auto number = [&](const Yaml& yaml) {
            try {
                return std::stof(yaml.text);
            } catch (const std::exception&) {
                throw ContentError("line " + std::to_string(yaml.line) + ": " + name + " takes numbers");
            }
        };
        if (from.IsText()) value.x = number(from);
        for (size_t i = 0; i < std::min<size_t>(from.items.size(), 4); ++i)
            value[static_cast<int>(i)] = number(from.items[i]);
        material.Set(name, value);
    }
}

}  // namespace

PropertyID::PropertyID(std::string_view name) {
    static TextMap<size_t> numbers;  // by each spelling that was met
    auto found = numbers.find(name);
    if (found == numbers.end()) {
        // The plain name gets the number, and the spelling is then entered with the same one.
        // Numbers are unique but have gaps: if "_MainColor" comes first, it fills two entries with
        // 0, and the next new name gets 2.
        const size_t number = numbers.emplace(PlainName(name), numbers.size()).first->second;
        found = numbers.emplace(name, number).first;
    }
    m_number = found->second;
}

DESCRIBE(Shader, Record) {}
DESCRIBE(Material, Record) {}

Shared<Shader> Shader::FromFile(const std::string& path) {
    const auto shader = Make<Shader>();
    // An unreadable file becomes an empty package, on which the first Find throws ContentError.
    // The blocks are views into m_package, so it must not change while they are read.
    shader->m_package = ReadFile(path).value_or("");
    Blocks blocks(shader->m_package);

    Bytes numbers(blocks.Find("MAT_UIB "));
    numbers.Text();
    for (uint64_t left = numbers.Number(); left > 0; --left) {
        const std::string name = numbers.Text();
        numbers.Number();  // how many, for a list
        const size_t type = numbers.Byte();
        numbers.Byte();  // its precision
        // The fields of an entry are consumed before its type is judged, so a skipped type doesn't
        // upset the next entry.
        if (type < std::size(kNumberKinds)) shader->m_parameters.push_back({name, kNumberKinds[type]});
        if (type == kMatrix) shader->m_parameters.push_back({name, Kind::Matrix});
    }
    Bytes textures(blocks.Find("MAT_SIB "));
    textures.Text();
    for (uint64_t left = textures.Number(); left > 0; --left) {
        const std::string name = textures.Text();
        const size_t type = textures.Byte();
        for (int i = 0; i < 3; ++i) textures.Byte();  // format, precision, samples
        if (type < std::size(kTextureKinds)) shader->m_parameters.push_back({name, kTextureKinds[type]});
    }
    shader->m_lacks = FindLacks(blocks);
    // "Car Paint;lightAmbientColor METALLIC_PAINT": the title, then what lies on the shelf.
    std::istringstream title(Bytes(blocks.Find("MAT_NAME")).Text());
    std::getline(title, shader->m_title, ';');
    int shelfPlace = 0;
    for (std::string name; title >> name;) {
        // A name without small letters is a keyword. In the example above, lightAmbientColor is a
        // Vector4 at shelf place 0 and METALLIC_PAINT a Bool at place 1.
        const bool isKeyword = std::none_of(name.begin(), name.end(), [](char c) { return c >= 'a'; });
        shader->m_parameters.push_back({name, isKeyword ? Kind::Bool : Kind::Vector4, shelfPlace++});
    }
    // Must come after all parameters are listed. Numbers are shared by all shaders, so places in
    // between stay empty, and Find reports those names as missing.
    for (size_t i = 0; i < shader->m_parameters.size(); ++i) {
        const size_t number = shader->m_parameters[i].id.Number();
        shader->m_places.resize(std::max(shader->m_places.size(), number + 1));
        shader->m_places[number] = i;
    }
    return shader;
}

Shared<Material> Material::FromFile(const std::string& path) {
    const Yaml file = ParseYaml(ReadFile(path).value_or(""), path);
    const Yaml* name = file.Find("material");
    if (!name) throw ContentError("line 1: \"material:\" names no shader");
    const Shared<Shader> shader = Resources::Load<Shader>(name->text);
    if (!shader) return nullptr;

    const auto material = Make<Material>(shader);
    // Text that is no number gives 0, which is kOfShader.
    if (const Yaml* queue = file.Find("queue")) material->m_renderQueue = std::atoi(queue->text.c_str());
    if (const Yaml* values = file.Find("values"))
        for (const auto& [parameter, value] : values->entries) try {
                // A value that fails is logged and left unset; the others still count.
                Read(value, parameter, *material);
            } catch (const ContentError& error) {
                LogError(path + ": " + error.what());
            }
    return material;
}

// Places from Shader::Find index m_values directly, so its size must match the parameters. The
// shader must not be null.
Material::Material(Shared<Shader> shader) : m_shader(std::move(shader)) {
    m_values.resize(m_shader->Parameters().size());
}
// m_gpu is left out on purpose of the list: the copy starts without one, so its changes don't
// reach the original's.
Material::Material(const Material& other)
    : Resource(other),
      m_shader(other.m_shader),
      m_values(other.m_values),
      m_renderQueue(other.m_renderQueue) {}

void Material::SetVector(PropertyID name, const Vector4& value) {
    const auto place = m_shader->Find(name);
    if (!place) return;
    Value& mine = m_values[*place];
    // The first write counts even if it equals the initial zero, because isSet has to become true.
    if (mine.isSet && mine.number[0] == value) return;
    mine.number[0] = value;
    Changed(*place);
}
void Material::Set(PropertyID name, const Colour& value) { SetVector(name, ToLight(value)); }
void Material::Set(PropertyID name, const Matrix4& value) {
    const auto place = m_shader->Find(name);
    // std::exchange stores the new value and returns the old one, so an equal value isn't counted
    // as a change.
    if (place && std::exchange(m_values[*place].number, value) != value) Changed(*place);
}
void Material::Set(PropertyID name, const Shared<Texture>& value) {
    const auto place = m_shader->Find(name);
    if (place && std::exchange(m_values[*place].texture, value) != value) Changed(*place);
}
void Material::SetRenderQueue(int queue) {
    if (std::exchange(m_renderQueue, queue) != queue) gpu::Invalidate(*this);
}
uint64_t Material::Writes() { return g_writes; }
// The new value must be stored before this call, as gpu::Apply is told only its place. Without
// m_gpu there is nothing to update yet.
void Material::Changed(size_t parameter) {
    ++g_writes;
    m_values[parameter].isSet = true;
    if (m_gpu) gpu::Apply(*this, parameter);
}

Vector4 Material::GetVector(PropertyID name) const {
    const auto place = m_shader->Find(name);
    return place ? m_values[*place].number[0] : Vector4(0);
}
Matrix4 Material::GetMatrix(PropertyID name) const {
    const auto place = m_shader->Find(name);
    return place ? m_values[*place].number : Matrix4(0);
}
Colour Material::GetColour(PropertyID name) const { return FromLight(GetVector(name)); }
Shared<Texture> Material::GetTexture(PropertyID name) const {
    const auto place = m_shader->Find(name);
    return place ? m_values[*place].texture : nullptr;
}

// The sRGB curve: a straight line near black, a power above it. A channel of 0.5 becomes about
// 0.214; alpha passes unchanged. Negative input takes the straight line, so std::pow never sees
// it.
Vector4 ToLight(const Colour& colour) {
    const auto light = [](float v) {
        return v <= 0.04045f ? v / 12.92f : std::pow((v + 0.055f) / 1.055f, 2.4f);
    };
    return {light(colour.r), light(colour.g), light(colour.b), colour.a};
}
// The inverse of ToLight: 0.214 comes back as about 0.5.
Colour FromLight(const Vector4& light) {
    const auto gamma = [](float v) {
        return v <= 0.0031308f ? v * 12.92f : 1.055f * std::pow(v, 1 / 2.4f) - 0.055f;
    };
    return {gamma(light.x), gamma(light.y), gamma(light.z), light.w};
}

}  // namespace torvex
