// How a surface looks: a shader, and values for its parameters.
//
// "_MainColor" and "mainColor" are the same parameter. Colours are gamma-encoded; the shader gets them as light.
// Vectors pass as they are.
#pragma once

#include "engine/render/texture.h"

namespace torvex {

struct GpuShader;
struct GpuMaterial;

// A program for the graphics card, compiled from content/shaders during the build.
class Shader : public Resource {
    REGISTERED(Shader)
public:
    static constexpr std::string_view kFolder = "shaders";
    static Shared<Shader> FromFile(const std::string& path);

    struct Parameter {
        enum class Kind : uint8_t { Number, Vector2, Vector3, Vector4, Matrix, Bool, Texture, Layers, Cube };
        std::string name;
        Kind kind;
    };
    const std::vector<Parameter>& Parameters() const { return m_parameters; }
    std::optional<size_t> Find(std::string_view name) const;

    const std::string& Package() const { return m_package; }
    std::shared_ptr<GpuShader> m_gpu;  // for the renderer

private:
    std::string m_package;  // the file's bytes
    std::vector<Parameter> m_parameters;
    TextMap<size_t> m_places;
};

class Material : public Resource {
    REGISTERED(Material)
public:
    static constexpr std::string_view kFolder = "materials";
    static Shared<Material> FromFile(const std::string& path);

    explicit Material(Shared<Shader> shader);
    // A copy has the same values and goes its own way: material.Clone().
    Material(const Material& other);

    const Shared<Shader>& GetShader() const { return m_shader; }
    bool Has(std::string_view name) const { return m_shader->Find(name).has_value(); }

    // A name that the shader lacks changes nothing, and reads as zero.
    void Set(std::string_view name, float value) { SetVector(name, Vector4(value, 0, 0, 0)); }
    void Set(std::string_view name, bool value) { SetVector(name, Vector4(value, 0, 0, 0)); }
    void Set(std::string_view name, const Vector2& value) { SetVector(name, Vector4(value, 0, 0)); }
    void Set(std::string_view name, const Vector3& value) { SetVector(name, Vector4(value, 1)); }
    void Set(std::string_view name, const Vector4& value) { SetVector(name, value); }
    void Set(std::string_view name, const Colour& value);
    void Set(std::string_view name, const Matrix4& value);
    void Set(std::string_view name, const Shared<Texture>& value);

    float GetNumber(std::string_view name) const { return GetVector(name).x; }
    bool GetBool(std::string_view name) const { return GetVector(name).x != 0; }
    Vector4 GetVector(std::string_view name) const;
    Colour GetColour(std::string_view name) const;
    Shared<Texture> GetTexture(std::string_view name) const;

    struct Value {
        Matrix4 number{0};  // a vector fills the first column
        Shared<Texture> texture;
        bool isSet = false;
    };
    const std::vector<Value>& Values() const { return m_values; }
    std::shared_ptr<GpuMaterial> m_gpu;  // for the renderer

private:
    void SetVector(std::string_view name, const Vector4& value);
    void Changed(size_t parameter);

    Shared<Shader> m_shader;
    std::vector<Value> m_values;  // one for each parameter
};

// Values that reach every material whose shader has a parameter of that name.
class ShaderGlobals {
public:
    static void Set(const std::string& name, const Vector4& value);
    static void Set(const std::string& name, float value) { Set(name, Vector4(value, 0, 0, 0)); }
    static void Set(const std::string& name, const Shared<Texture>& value);
};

// Light from a gamma-encoded colour, and back.
Vector4 ToLight(const Colour& colour);
Colour FromLight(const Vector4& light);

}  // namespace torvex
