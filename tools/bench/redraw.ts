// How long each view takes to open on a slowed processor. It may cost one frame more than the browser's own work for
// the same markup.

import type { RedrawTimes } from './in_page/redraw';
import { budget, measureInPage, type Measurement } from './measurement';

const frame = 16;

export const measureRedraw: Measurement = async (preview) => {
  const times = await measureInPage<RedrawTimes[]>(preview, 'redraw', { slowed: true });
  return times.map(({ route, ours, bare }) => ({
    what: `redraw beyond writing the markup, ${route.split('/')[0]}`,
    unit: 'ms',
    ours: Math.max(0, ours - bare),
    slowed: true,
    ...budget(frame),
  }));
};
