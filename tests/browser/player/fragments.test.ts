// Playback in pieces, which only the web site in certain Android browsers uses. The tests make the page such a one.

import { readFileSync } from 'node:fs';
import { expect } from 'vitest';
import { CHUNK_SIZE } from '../../../src/player/fragments/ranges';
import { test, visit, type Device } from '../support/harness';
import { errorLine } from '../support/leases';
import { lighthouse, media, playsOn, source } from '../support/player';

const FILM = `**${source(`asset/${lighthouse.id}`)}`;
const SAMPLE = `server/catalogue/sample/videos/${lighthouse.id}.mp4`;

/**
 * The page is first loaded on a view without the player, then disguised, and then led to the
 * episode by its hash alone. A full load at that point would bring back the real user agent.
 */
const openAsWebSite = async (device: Device, browser = 'VivoBrowser'): Promise<void> => {
  await visit(device, 'about');
  await device.evaluate((name) => {
    Object.defineProperty(navigator, 'userAgent', { value: `Mozilla/5.0 (Linux; Android 10) ${name}/9` });
    document.documentElement.dataset.client = 'web';
  }, browser);
  await device.evaluate((id) => void (location.hash = `watch/${id}`), lighthouse.id);
};

const playsAt = async (device: Device, time: number): Promise<void> => {
  // The time is set directly on the element, past the player's own controls, so the player has to
  // notice the seek and fetch what is missing.
  await device.$eval('video', (video, to) => void (video.currentTime = to), time);
  await playsOn(device);
  expect((await media(device)).time).toBeGreaterThan(time);
};

/** Answers with ranges of at most `most` bytes, as a server may. Returns where each of them began. */
const serveInRanges = async (device: Device, file: Buffer, most = CHUNK_SIZE): Promise<number[]> => {
  const starts: number[] = [];
  await device.route(FILM, (route) => {
    // A header of bytes=40000-79999 gives 40000, the first run of digits. A request without a
    // range starts at 0.
    const start = Number(/\d+/.exec(route.request().headers().range ?? '0'));
    const body = file.subarray(start, start + most);
    // The last position is included: 40,000 bytes from 40000 on are 40000-79999. Near the end of
    // the file the body is shorter, and the header follows its real length.
    const headers = { 'Content-Range': `bytes ${start}-${start + body.length - 1}/${file.length}` };
    starts.push(start);
    return route.fulfill({ status: 206, headers, contentType: 'video/mp4', body });
  });
  // Callers get the live array, which goes on growing with each request and which they may empty
  // to start counting afresh.
  return starts;
};

/** The same film with its header moved behind the media data, so every position in the header moves forward. */
const withHeaderLast = (file: Buffer): Buffer => {
  // An MP4 box begins with its length in four bytes, followed by its name, so the box starts four
  // bytes before the name.
  const start = file.indexOf('moov') - 4;
  // Buffer.from makes a copy, so changing the positions below leaves the given file as it was.
  const header = Buffer.from(file.subarray(start, start + file.readUInt32BE(start)));
  for (let table = header.indexOf('stco'); table >= 0; table = header.indexOf('stco', table + 1)) {
    // Counted from the table's name, the number of entries stands at 8 and the first entry at 12,
    // with four bytes for each. The second entry is thus at 16.
    const entries = Array.from({ length: header.readUInt32BE(table + 8) }, (_, entry) => table + 12 + 4 * entry);
    // The media data moves forward by the length of the header that stood before it. With a header
    // of 30,000 bytes, a position of 50,000 becomes 20,000. This holds just for files whose header
    // comes first.
    for (const entry of entries) header.writeUInt32BE(header.readUInt32BE(entry) - header.length, entry);
  }
  return Buffer.concat([file.subarray(0, start), file.subarray(start + header.length), header]);
};

test('a film plays from our server through a media source, to its end', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await openAsWebSite(phone);
  await playsOn(phone);
  // A blob address shows that the film comes through a media source and not straight from the
  // server.
  expect((await media(phone)).address).toMatch(/^blob:/);

  await phone.$eval('video', (video) => void (video.currentTime = video.duration - 1.5));
  await phone.waitForFunction(() => document.querySelector('video')!.ended);
});

test.for(['first', 'last'])(
  'with its header %s, a seek reads on from the sought place',
  async (header, { openDevice }) => {
    const phone = await openDevice({ signedIn: true });
    const sample = readFileSync(SAMPLE);
    // Ranges of 40,000 bytes may be shorter than what was asked for, so the player must go by what
    // it got and ask again for the rest.
    const starts = await serveInRanges(phone, header === 'last' ? withHeaderLast(sample) : sample, 40_000);
    await openAsWebSite(phone);
    await playsOn(phone);
    await phone.waitForFunction(() => document.querySelector('video')!.buffered.end(0) >= 20);
    // Reading ahead has a limit: at least 20 seconds are loaded, but well short of the film's 39.
    expect(await phone.$eval('video', ({ buffered }) => buffered.end(0))).toBeLessThan(32);

    // With the header last, the opening already reads from the end of the file. Those starts are
    // forgotten, so that the high one found below can come from the seek alone.
    starts.length = 0;
    await playsAt(phone, 36);
    expect(Math.max(...starts)).toBeGreaterThan(sample.length * 0.8);
    // Going back must work as well, after the jump ahead has moved the reading elsewhere.
    await playsAt(phone, 8);
  },
);

test('a wrong range is told, and a retry plays', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  // The whole file comes back with status 200 and no Content-Range, which is no valid piece. This
  // happens once, so the retry reaches the real server.
  await phone.route(FILM, (route) => route.fulfill({ body: readFileSync(SAMPLE) }), { times: 1 });
  await openAsWebSite(phone);
  await expect.poll(errorLine(phone)).toContain('暂时无法读取视频分段，请重试。');

  await phone.click('[data-source-retry]');
  await playsOn(phone);
});

test('a file that cannot be cut is played by its address', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  // An audio file stands in for the film. The player can't cut it into pieces and has to fall back
  // to the plain address, which the last check compares.
  await serveInRanges(phone, readFileSync('server/catalogue/sample/audio/topic-short-nap.m4a'));
  await openAsWebSite(phone);
  await playsOn(phone);
  expect((await media(phone)).address).toBe(source(`asset/${lighthouse.id}`));
});

test('a browser of the second list gets pieces only when the address has failed', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  const askers: string[] = [];
  await phone.route(FILM, (route) => {
    askers.push(route.request().resourceType());
    // The video element's own loading counts as media, while requests made by script have another
    // type. Refusing just the first kind makes the address fail and lets the pieces through.
    return askers.at(-1) === 'media' ? route.abort() : route.continue();
  });
  await openAsWebSite(phone, 'HuaweiBrowser');
  await playsOn(phone);
  expect(askers[0]).toBe('media');
  expect((await media(phone)).address).toMatch(/^blob:/);
});
