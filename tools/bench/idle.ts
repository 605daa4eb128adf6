// What a page costs on which nothing happens: the study-time reporter ticks, and the messages are polled.

import { createDevice, visit } from '../devices';
import { budget, type Measurement } from './measurement';

/** Long enough for one poll and four reports. */
const SPAN = 61_000;

const pages = { 'the home page': 'home', 'a text whose reading is reported': 'transcript/story-last-keeper' };

export const measureIdle: Measurement = ({ browser, origin }) =>
  Promise.all(
    Object.entries(pages).map(async ([name, route]) => {
      const device = await createDevice(browser, origin, { signedIn: true });
      await visit(device, route);
      await device.waitForTimeout(3000);
      const tools = await device.context().newCDPSession(device);
      await tools.send('Performance.enable', { timeDomain: 'threadTicks' });
      const busySeconds = async () =>
        (await tools.send('Performance.getMetrics')).metrics.find((metric) => metric.name === 'TaskDuration')!.value;
      const before = await busySeconds();
      await device.waitForTimeout(SPAN);
      const share = ((await busySeconds()) - before) / (SPAN / 1000);
      await device.context().close();
      return { what: `an idle minute on ${name}`, unit: '‰ of a core', ours: share * 1000, ...budget(10) };
    }),
  );
