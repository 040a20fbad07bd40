/*
 * Turns save records into nested tables and back by walking the fields their types describe.
 * Writing goes by the record's fields; reading goes by the table's entries, so members the table
 * lacks keep their values. Both call themselves for a member that is itself a save.
 */
#include "platform/saves/vantor_save.h"

#include "core/debug.h"

namespace torvex::game {
namespace {

// Only writing asks this; reading still fills such fields.
bool IsWritten(const Field& field) {
    return !field.FindAttribute("Deleted") && !field.FindAttribute("NonSerialized");
}

bool IsSave(const Shape& shape) {
    return shape.kind == Shape::Kind::Shared && shape.type().Is(VantorSave::StaticType());
}

const Field* FindMember(const Type& type, const std::string& key) {
    for (const Field& field : type.fields) {
        const Attribute* old = field.FindAttribute("Renamed");
        if (field.name == key || (old && old->value == key)) return &field;
    }
    return nullptr;
}

Shared<VantorSave> SaveIn(const Field& field, const void* owner) {
    return Shared<VantorSave>(dynamic_cast<VantorSave*>(field.shape->record(field.In(owner))));
}

}  // namespace

DESCRIBE(VantorSave, Record) {}

JsonObject SerializeToDictionary(JsonObject table, const VantorSave& save) {
    // The cast gives the address of the complete object, whatever base the reference names; the
    // fields are looked up from there.
    const void* const owner = dynamic_cast<const void*>(&save);
    for (const Field& field : save.GetType().fields) {
        if (!IsWritten(field)) continue;
        if (!IsSave(*field.shape)) {
            table.Set(field.name, field.GetValue(owner));
        } else if (const Shared<VantorSave> inner = SaveIn(field, owner)) {
            // An inner table already there is filled further, so entries the inner record doesn't
            // know survive.
            const Value* known = table.Find(field.name);
            const auto existing = known ? known->If<JsonObject>() : std::nullopt;
            table.Set(field.name, SerializeToDictionary(existing.value_or(JsonObject::New()), *inner));
        } else {
            table.Set(field.name, Value());
        }
    }
    for (const auto& [key, value] : save.m_extras) table.Set(key, value);
    return table;
}

void DeserializeFromDictionary(const JsonObject& table, VantorSave& save) {
    void* const owner = dynamic_cast<void*>(&save);
    for (const auto& [key, value] : table) {
        const Field* field = FindMember(save.GetType(), key);
        if (!field) {
            if (save.m_extras.Exists()) save.m_extras.Set(key, value);
            continue;
        }
        // Caught for each entry, so one bad value doesn't stop the rest.
        try {
            if (!IsSave(*field->shape)) {
                field->SetValue(owner, value);
            } else if (value.IsNothing()) {
                field->shape->setRecord(field->In(owner), nullptr);
            } else {
                // A fresh record goes in before it is filled, so members missing from the inner
                // table get defaults, not values of the record held before.
                field->shape->setRecord(field->In(owner), field->shape->type().makeRecord());
                DeserializeFromDictionary(value.As<JsonObject>(), *SaveIn(*field, owner));
            }
        } catch (const PayloadError& error) {
            Debug::LogWarning("{0} keeps its default: {1}", save.GetType().name, error.what());
        }
    }
}

DESCRIBE(VantorSaveRoot, VantorSave) { FIELDS(_version, _force, _resolved, _deviceId); }

}  // namespace torvex::game
