#include "backend/routes.h"

namespace torvex::backend {

const Route* Routes::Find(const std::string& method, const std::string& path) const {
    const auto found = m_routes.find(method + " " + path);
    return found == m_routes.end() ? nullptr : &found->second;
}

std::vector<std::string> Routes::Names() const {
    std::vector<std::string> names;
    for (const auto& [name, route] : m_routes) names.push_back(name);
    return names;
}

void Routes::CheckBody(const std::string& body, const Type& type, const std::function<void()>& read) {
    try {
        const auto object = ParseAnyJson(body.empty() ? "{}" : body).If<JsonObject>();
        if (!object) Refuse(400, "The request is no object");
        for (const Field& field : type.fields)
            if (!field.shape->exists && !object->Contains(field.key))
                Refuse(400, "The request lacks " + field.key);
        read();
    } catch (const JsonError&) {
        Refuse(400, "The request can't be read");
    }
}

}  // namespace torvex::backend
