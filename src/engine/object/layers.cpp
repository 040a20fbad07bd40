/*
 * Keeps one table of layer names and, per layer, a bit mask of the layers it meets. Load replaces
 * the whole table from a YAML file, names first, because the pairs that follow are looked up by
 * name. Until then only Default exists, and it meets itself.
 */
#include "engine/object/layers.h"

#include "core/files.h"
#include "core/yaml.h"

namespace torvex {
namespace {

struct Table {
    std::array<std::string, 32> names;
    std::array<uint32_t, 32> meets{};
};
Table g_layers{{"Default"}, {1}};

}  // namespace

std::optional<int> Layers::Find(std::string_view name) {
    const auto found = std::find(g_layers.names.begin(), g_layers.names.end(), name);
    // Unused layers have an empty name, so an empty search would otherwise hit the first of them.
    if (name.empty() || found == g_layers.names.end()) return std::nullopt;
    return static_cast<int>(found - g_layers.names.begin());
}

// A number outside 0 to 31 makes at() throw std::out_of_range.
const std::string& Layers::Name(int layer) { return g_layers.names.at(static_cast<size_t>(layer)); }
uint32_t Layers::CollisionMask(int layer) { return g_layers.meets.at(static_cast<size_t>(layer)); }

uint32_t Layers::Mask(std::initializer_list<std::string_view> names) {
    uint32_t mask = 0;
    for (const std::string_view name : names) {
        const auto layer = Find(name);
        if (!layer) throw ContentError("there is no layer " + std::string(name));
        // Layers 0 and 3 give 1 | 8 = 9.
        mask |= 1u << *layer;
    }
    return mask;
}

// layers: {0: Default, …}
// meets: {CarBody: [CarBody, Road], …}: a pair stands once, under either name.
void Layers::Load(const std::string& file) {
    const Yaml root = ParseYaml(ReadFile(file).value_or(""), file);
    const auto fault = [&](const Yaml& at, const std::string& what) {
        throw ContentError(file + ":" + std::to_string(at.line) + ": " + what);
    };
    g_layers = {};
    if (const Yaml* layers = root.Find("layers"))
        for (const auto& [number, name] : layers->entries) {
            const int layer = std::atoi(number.c_str());
            if (layer < 0 || layer > 31) fault(name, "a layer's number lies between 0 and 31");
            g_layers.names[static_cast<size_t>(layer)] = name.text;
        }
    if (const Yaml* meets = root.Find("meets"))
        for (const auto& [name, others] : meets->entries) {
            const auto one = Find(name);
            if (!one) fault(others, "there is no layer " + name);
            for (const Yaml& item : others.items) {
                const auto other = Find(item.text);
                if (!other) fault(item, "there is no layer " + item.text);
                // Both directions are set, so the masks stay symmetric: with CarBody as 3 and Road
                // as 5, layer 3 gains 32 and layer 5 gains 8.
                g_layers.meets[static_cast<size_t>(*one)] |= 1u << *other;
                g_layers.meets[static_cast<size_t>(*other)] |= 1u << *one;
            }
        }
}

}  // namespace torvex
