/*
 * Describes the event-subscribing base component, which adds no described fields.
 */
#include "engine/object/event_subscriber.h"

namespace torvex {

DESCRIBE(EventSubscriber, Component) {}

}  // namespace torvex
