/*
 * Prints a listing of a content folder to standard output. Show looks first in templates and then
 * in meshes, and takes the files that Find picks by a part of their name. A template is parsed and
 * walked by ShowNode, which calls itself for the children with a deeper indent. A mesh gets one
 * line with its triangles, bounds and slots.
 */
#include "generator/show.h"

#include <cstdio>
#include <filesystem>

#include "core/files.h"
#include "core/mesh_data.h"
#include "core/yaml.h"
#include "generator/node_text.h"

namespace torvex::generator {
namespace {

// The word may stand anywhere in the name without its extension, in the same case; an empty word
// finds every entry. A directory is walked in no fixed order, hence the sort.
std::vector<std::filesystem::path> Find(const std::string& folder, const std::string& word) {
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::directory_iterator(folder))
        if (entry.path().stem().string().find(word) != std::string::npos) files.push_back(entry.path());
    std::sort(files.begin(), files.end());
    return files;
}

void ShowNode(const Yaml& node, const std::string& indent) {
    const auto text = [&](const char* key) {
        const Yaml* value = node.Find(key);
        std::string words = value ? value->text : "";
        if (value)
            for (const Yaml& item : value->items) words += (words.empty() ? "" : ", ") + item.text;
        return words;
    };
    std::string components;
    // A component is either a bare name or a map whose first key is its name, so a map must not be
    // empty.
    if (const Yaml* list = node.Find("components"))
        for (const Yaml& component : list->items)
            components += " " + (component.IsText() ? component.text : component.entries[0].first);
    // The name's column shrinks as the indent grows, so positions stay in line: an indent of 2
    // leaves 28, one of 6 leaves 24.
    std::printf("%s%-*s %-28s%s\n", indent.c_str(), 30 - int(indent.size()), text("node").c_str(),
                text("position").c_str(), components.c_str());
    if (const Yaml* children = node.Find("children"))
        for (const Yaml& child : children->items) ShowNode(child, indent + "  ");
}

}  // namespace

void Show(const std::string& folder, const std::string& word) {
    for (const auto& file : Find(folder + "/templates", word)) {
        std::printf("\n%s\n", file.c_str());
        ShowNode(ParseYaml(ReadFile(file).value_or(""), file), "  ");
    }
    std::printf("\n%s\n  %-40s %9s  %-28s %-28s slots\n", (folder + "/meshes").c_str(), "mesh", "triangles",
                "lowest corner", "highest corner");
    for (const auto& file : Find(folder + "/meshes", word)) {
        const MeshData mesh = MeshData::FromBytes(ReadFile(file).value_or(""));
        const auto [low, high] = mesh.Bounds();
        std::string slots;  // with their triangles
        for (const MeshData::Part& part : mesh.parts)
            slots += " " + part.slot + " " + std::to_string(part.indices.size() / 3) + ",";
        std::printf("  %-40s %9zu  %-28s %-28s%s\n", file.stem().c_str(), mesh.Triangles(),
                    ToText(low).c_str(), ToText(high).c_str(), slots.c_str());
    }
}

}  // namespace torvex::generator
