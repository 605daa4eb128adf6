// What a feature folder brings to the main page. Each folder's record stands in the file of its name beside this one.

import type { ClickRule, Commands } from '../../core/clicks';
import type { Dispose } from '../../core/lifetime';
import type { MarkupValue } from '../../core/markup';
import type { View } from '../../core/routing/routes';
import type { Surfaces } from '../surfaces';

export type Mount = (surfaces: Surfaces) => Dispose | undefined | void;

export interface Wiring {
  views?: Partial<Record<View, () => MarkupValue>>;
  /** Take the place of `views` in the legacy interface. */
  legacyViews?: Wiring['views'];
  /** Mounted once the view's markup is written, and disposed before it is replaced. */
  widgets?: Partial<Record<View, Mount>>;
  /** Like `widgets`, but tried on every view. Each looks for its own host in the markup. */
  widgetsOnEveryView?: Mount[];
  /** Disposed as soon as a redraw is asked for, also by one that stops early and leaves the markup. */
  shortLivedWidgets?: Partial<Record<View, Mount>>;
  /** `input/click_order.ts` decides their order. */
  clickRules?: ClickRule[];
  commands?: Commands[];
  /** Adds the listeners that live as long as the page and may run in any order. The others stand in `main_page.ts`. */
  listen?: (surfaces: Surfaces) => void;
}
