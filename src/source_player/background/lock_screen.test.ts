// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest';
import { backgroundListening } from './lock_screen';

const listenTo = (kind: 'audio' | 'video', options: Partial<Parameters<typeof backgroundListening>[1]> = {}) => {
  const host = { setState: vi.fn(), setAudioState: vi.fn(), stop: vi.fn() };
  vi.stubGlobal('BcnListening', host);
  const media = document.createElement(kind);
  media.dataset.backgroundAudio = 'true';
  const [onStop, onStatus] = [vi.fn(), vi.fn()];
  const listening = backgroundListening(media, { title: () => 'Bees', onStop, onStatus, ...options });
  onTestFinished(listening.dispose);
  const play = async () => {
    await media.play();
    media.dispatchEvent(new Event('playing'));
  };
  const token = (): unknown => host.setAudioState.mock.lastCall?.[0];
  const command = (command: string, to = token()) =>
    window.dispatchEvent(new CustomEvent('bcn:listening', { detail: { token: to, command } }));
  return { ...listening, host, media, play, token, command, onStop, onStatus };
};

test.for([false, true])('a film reaches the host only where that is allowed (%s)', async (allowVideo) => {
  const { host, play } = listenTo('video', { allowVideo });
  await play();
  expect(host.setState.mock.calls.length > 0).toBe(allowVideo);
});

test('a command for an earlier session does not reach the next', async () => {
  const { host, media, play, token, command, onStop } = listenTo('audio');
  await play();
  const first = token();
  media.pause();
  await play();
  command('pause', first);
  command('started');
  expect([host.stop.mock.calls, media.paused]).toEqual([[[first]], false]);
  command('sleep');
  expect([onStop.mock.calls, media.paused]).toEqual([[['sleep']], true]);
});

test('a session that is kept alive ends only with its owner', async () => {
  const { host, media, play, pulse, dispose } = listenTo('audio', { keepAlive: () => true });
  await play();
  media.pause();
  pulse();
  expect(host.stop).not.toHaveBeenCalled();
  dispose();
  expect(host.stop).toHaveBeenCalledOnce();
});

test('a host that throws is left alone until the element plays again', async () => {
  const { host, media, play, pulse, onStatus } = listenTo('audio');
  await play();
  host.setAudioState.mockReset().mockImplementationOnce(() => {
    throw new Error('The service is gone');
  });
  pulse();
  pulse();
  expect([onStatus.mock.calls, media.paused]).toEqual([[['后台播放未能启动，请保持此页面播放。']], false]);
  expect(host.setAudioState).toHaveBeenCalledOnce();
  await play();
  expect(host.setAudioState).toHaveBeenCalledTimes(2);
});
