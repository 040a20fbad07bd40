// Precompiled for screens, tools and tests: what nearly every screen is made of.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/screens/popup_base.h"
#include "engine/uikit/widgets/screen_images.h"
#include "engine/uikit/widgets/vantor_button.h"
#include "engine/uikit/widgets/vantor_text.h"
#include "game/base/analytics.h"
#include "game/base/request.h"
#include "game/precompiled.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"
