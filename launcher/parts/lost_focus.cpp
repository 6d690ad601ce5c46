#include "launcher/parts/lost_focus.h"

#include "launcher/ui/kit.h"

namespace launcher {

void FindLostFocus(const App& app) {
  // While the ring is hidden, accepting finds the focus by itself.
  if (ui::FocusedItem() != 0 || !ui::IsFocusShown() || ui::HasFocusRequest() || ui::IsPopupOpen()) return;
  ui::RequestFocus(app.first_focusable != 0 ? app.first_focusable : ui::FirstFocusable(), true);
}

}  // namespace launcher
