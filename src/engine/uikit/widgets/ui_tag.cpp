/*
 * Answers searches by name: FollowCanvas keeps a router subscription while the tag has a name and
 * its canvas is on, and OnFindUITag hands the element's rectangle to the searcher when the names
 * match.
 */
#include "engine/uikit/widgets/ui_tag.h"

namespace torvex {
namespace {

std::string Normalised(std::string name) {
    std::erase(name, ' ');
    for (char& letter : name) letter = static_cast<char>(std::tolower(static_cast<unsigned char>(letter)));
    return name;
}

}  // namespace

DESCRIBE(UITag, Component) { FIELDS(m_tagName, m_customTag); }

void UITag::SetCustomTag(const std::string& customTag) {
    if (customTag.empty()) return;
    m_tagName = UITagNames::Custom;
    m_customTag = customTag;
    FollowCanvas();
}

std::string UITag::OwnName() const {
    if (Tag() == UITagNames::None) return "";
    return Tag() == UITagNames::Custom ? m_customTag : NameOf(Tag());
}

void UITag::FollowCanvas() {
    const Ref<Canvas> canvas = FindInParents<Canvas>(Inactive::Too);
    // A tag without a canvas counts as visible. An existing subscription can stay when the name
    // changes, because OnFindUITag reads the name at each search.
    if (!IsValid() || OwnName().empty() || (canvas && !canvas->IsEnabled()))
        m_eventSubscription.reset();
    else if (!m_eventSubscription)
        m_eventSubscription = EventRouter::Global().Subscribe(
            {this, &UITag::OnFindUITag}, std::vector{EventCode(VantorUIEventCode::FindUITag)});
}

void UITag::OnFindUITag(const Value& payload) {
    const auto search = payload.If<List<Value>>();
    if (!search || search->Count() < 2 || (*search)[1].IsNothing()) return;
    const auto name = (*search)[0].As<std::string>();
    const Ref<Component> asker = (*search)[1].As<Ref<Component>>();
    // Gives null for a component that is not an ITagSearcher, and the search is then ignored.
    auto* searcher = dynamic_cast<ITagSearcher*>(asker.Get());
    if (searcher && !name.empty() && Normalised(name) == Normalised(OwnName()))
        searcher->OnFoundTarget(Find<Rectangle>(), name);
}

}  // namespace torvex
