// Settings: Effects. The game's screen effects.
#include "launcher/settings/categories.h"

namespace launcher {

void AddEffectsRows(const RowContext& context) { game::AddGroupRows(context, game::ToggleGroup::kEffects, false); }

}  // namespace launcher
