// Marks an element so that the tutorial can find it by name, whichever screen or list row has built it.
//
//     EventRouter::Route(VantorUIEventCode::FindUITag, List<Value>{"Shop", Ref<Component>(searcher)});
#pragma once

#include "core/events/event_router.h"
#include "engine/uikit/canvas.h"
#include "engine/uikit/screens/names.h"

namespace torvex {

class ITagSearcher {
public:
    virtual ~ITagSearcher() = default;
    // Called during the search, once by each tag that matches. tag: the name as it was searched for.
    virtual void OnFoundTarget(const Ref<Rectangle>& target, const std::string& tag) = 0;
};

// It answers while its canvas is on. Letter case and blanks in names don't matter.
class UITag : public Component {
    REGISTERED(UITag)
public:
    UITagNames Tag() const { return m_tagName.Value(); }
    void SetCustomTag(const std::string& customTag);  // an empty one changes nothing
    virtual bool IsValid() const { return true; }

    void OnStart() override { FollowCanvas(); }
    void OnCanvasChanged() override { FollowCanvas(); }
    void OnDestroy() override { m_eventSubscription.reset(); }

private:
    void FollowCanvas();
    void OnFindUITag(const Value& payload);
    std::string OwnName() const;

    UITagNamesClass m_tagName;
    std::string m_customTag = "Custom1";
    std::optional<RouterSubscription> m_eventSubscription;
};

}  // namespace torvex
