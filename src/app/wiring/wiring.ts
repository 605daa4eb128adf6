// The parts that a feature folder adds to the main page. The record of each folder is in the file of its name.

import type { ClickRule, Commands } from '../../core/clicks';
import type { Dispose } from '../../core/lifetime';
import type { MarkupValue } from '../../core/markup';
import type { View } from '../../core/routing/routes';
import type { Surfaces } from '../surfaces';

export type Mount = (surfaces: Surfaces) => Dispose | undefined | void;

export interface Wiring {
  views?: Partial<Record<View, () => MarkupValue>>;
  /** Used in place of `views` in the legacy interface. */
  legacyViews?: Wiring['views'];
  /** Mounted when the view's markup has been written, and ended before it is replaced. */
  widgets?: Partial<Record<View, Mount>>;
  /** Tried on every view. Each looks for its own place in the markup. */
  widgetsOnEveryView?: Mount[];
  /** Ended at every request for a redraw, even if the markup then stays. */
  shortLivedWidgets?: Partial<Record<View, Mount>>;
  /** The order is that of `input/click_order.ts`. */
  clickRules?: ClickRule[];
  commands?: Commands[];
  /** Adds listeners that stay as long as the page, and may run in any order. All others are in `main_page.ts`. */
  listen?: (surfaces: Surfaces) => void;
}
