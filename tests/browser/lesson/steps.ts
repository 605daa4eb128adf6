// The episode that the lesson's journeys work through, and the steps that they share.

import { expect } from 'vitest';
import type { Device } from '../support/harness';

export const harbour = {
  id: 'news-harbour-lights',
  second: 'By noon, the lights in the harbour were back on.',
};

export const enterStep = (device: Device, stepId: string): Promise<void> =>
  device.click(`.lm-method__tab[data-learning-step="${stepId}"]`);

export const toldOf = (device: Device, text: string) =>
  expect.poll(() => device.locator('.toast').allTextContents()).toContainEqual(expect.stringContaining(text));

/** The microphone of `giveLines` needs about four seconds for a sentence. */
export const recordTake = async (device: Device, seconds = 4): Promise<void> => {
  await device.click('[data-action="startPronunciationRecording"]');
  const hasLasted = (wanted: number) =>
    parseFloat(document.querySelector('[data-recording-elapsed]')?.textContent ?? '') >= wanted;
  await device.waitForFunction(hasLasted, seconds);
  await device.click('[data-action="stopPronunciationRecording"]');
  await device.waitForSelector('[data-action="startPronunciationRecording"]:enabled');
};
