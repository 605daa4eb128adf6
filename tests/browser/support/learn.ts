// Steps and questions that the journeys through the learn page share.

import { visit, type Device } from './harness';
import { visitLegacy } from './legacy_interface';
import { lighthouse, playsOn } from './player';

export const learnCard = (index: number): string => `.practice-cue[data-cue="${index}"]`;

export const playbackLine = (device: Device) => () => device.innerText('#playbackError');

export const activeCard = (device: Device) => () => device.getAttribute('.practice-cue.active', 'data-cue');

/** Waits until the page has its media and its sentences. */
export const openLearnPage = async (device: Device, { id = lighthouse.id, legacy = false } = {}): Promise<void> => {
  await (legacy ? visitLegacy : visit)(device, `learn/${id}`);
  await device.waitForSelector('#learningVideo[src]', { state: 'attached' });
  await device.waitForSelector('.following-cues-head');
};

export const playLearnPage = async (device: Device): Promise<void> => {
  await device.click('.play-main');
  await playsOn(device);
};

export const jumpInMedia = (device: Device, time: number): Promise<void> =>
  device.$eval('#learningVideo', (media: HTMLMediaElement, to) => void (media.currentTime = to), time);

/** The tools on the picture answer only while they are shown, which they are for a moment. */
export const pressTool = (device: Device, action: string): Promise<void> =>
  device.locator(`.study-video [data-action="${action}"]`).first().dispatchEvent('click');
