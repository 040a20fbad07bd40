// How a surface looks: a shader, and values for its parameters.
//
// "_MainColor" and "mainColor" are the same parameter. Colours are gamma-encoded; the shader gets them as light.
// Vectors pass as they are. A cube that isn't set is the sky, blurred by its mip levels.
// A keyword ("METALLIC_PAINT") is a parameter that is true or false.
#pragma once

#include "engine/render/texture.h"

namespace torvex {

struct GpuShader;
struct GpuMaterial;

// The name of a parameter, looked up once. A text converts by itself; what is set in every frame keeps its id.
class PropertyID {
public:
    PropertyID(std::string_view name);
    PropertyID(const std::string& name) : PropertyID(std::string_view(name)) {}
    PropertyID(const char* name) : PropertyID(std::string_view(name)) {}

    size_t Number() const { return m_number; }
    bool operator==(const PropertyID&) const = default;

private:
    size_t m_number;
};

// When a material is drawn: lower numbers first. From kOnTheGround on it is laid over what stands, with the shader
// "NAME_blended" where there is one.
struct RenderQueue {
    static constexpr int kOfShader = 0, kOnTheGround = 2500, kTransparent = 3000, kGlow = 3100;
};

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
        int shelfPlace =
            -1;  // in the list "shelf", which vectors and keywords share where a shader has too many
        PropertyID id{name};
    };
    const std::string& Title() const { return m_title; }  // as its source calls it: "Car Paint"
    const std::vector<Parameter>& Parameters() const { return m_parameters; }
    std::optional<size_t> Find(PropertyID name) const {
        return name.Number() < m_places.size() ? m_places[name.Number()] : std::nullopt;
    }

    // Surroundings for which its source leaves it without a version ("variantFilter"): any of these. What it paints isn't
    // drawn there.
    static constexpr uint8_t kHaze = 1, kLamps = 2;
    uint8_t Lacks() const { return m_lacks; }

    const std::string& Package() const { return m_package; }
    std::shared_ptr<GpuShader> m_gpu;  // for the renderer

private:
    std::string m_package;  // the file's bytes
    std::vector<Parameter> m_parameters;
    std::string m_title;
    std::vector<std::optional<size_t>> m_places;  // by the number of an id
    uint8_t m_lacks = 0;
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
    bool Has(PropertyID name) const { return m_shader->Find(name).has_value(); }

    // A name that the shader lacks changes nothing, and reads as zero.
    void Set(PropertyID name, float value) { SetVector(name, Vector4(value, 0, 0, 0)); }
    void Set(PropertyID name, bool value) { SetVector(name, Vector4(value, 0, 0, 0)); }
    void Set(PropertyID name, const Vector2& value) { SetVector(name, Vector4(value, 0, 0)); }
    void Set(PropertyID name, const Vector3& value) { SetVector(name, Vector4(value, 1)); }
    void Set(PropertyID name, const Vector4& value) { SetVector(name, value); }
    void Set(PropertyID name, const Colour& value);
    void Set(PropertyID name, const Matrix4& value);
    void Set(PropertyID name, const Shared<Texture>& value);

    float GetNumber(PropertyID name) const { return GetVector(name).x; }
    bool GetBool(PropertyID name) const { return GetVector(name).x != 0; }
    Vector4 GetVector(PropertyID name) const;
    Matrix4 GetMatrix(PropertyID name) const;
    Colour GetColour(PropertyID name) const;
    Shared<Texture> GetTexture(PropertyID name) const;

    int GetRenderQueue() const { return m_renderQueue; }
    void SetRenderQueue(int queue);

    // Grows with every value that changes in any material.
    static uint64_t Writes();

    struct Value {
        Matrix4 number{0};  // a vector fills the first column
        Shared<Texture> texture;
        bool isSet = false;
    };
    const std::vector<Value>& Values() const { return m_values; }
    std::shared_ptr<GpuMaterial> m_gpu;  // for the renderer

private:
    void SetVector(PropertyID name, const Vector4& value);
    void Changed(size_t parameter);

    Shared<Shader> m_shader;
    std::vector<Value> m_values;  // one for each parameter
    int m_renderQueue = RenderQueue::kOfShader;
};

// Values that reach every material whose shader has a parameter of that name.
class ShaderGlobals {
public:
    static void Set(PropertyID name, const Vector4& value);
    static void Set(PropertyID name, float value) { Set(name, Vector4(value, 0, 0, 0)); }
    static void Set(PropertyID name, const Shared<Texture>& value);
    static void SetKeyword(PropertyID name, bool isOn) { Set(name, isOn ? 1.0f : 0.0f); }

    // Zero and none until they are set.
    static Vector4 GetVector(PropertyID name);
    static Shared<Texture> GetTexture(PropertyID name);
};

// Light from a gamma-encoded colour, and back.
Vector4 ToLight(const Colour& colour);
Colour FromLight(const Vector4& light);

}  // namespace torvex
