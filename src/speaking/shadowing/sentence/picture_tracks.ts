// Whether an original can play without its picture. Where a media element lists its tracks, switching the picture off
// saves the decoder a run-up at every sentence. Some web views then stand still, and get their picture back for good.

interface TrackLists {
  audioTracks?: ArrayLike<{ enabled: boolean }>;
  videoTracks?: ArrayLike<{ selected: boolean }>;
}

export const createPictureSwitch = (media: HTMLMediaElement & TrackLists) => {
  const switchedOff = new Set<{ selected: boolean }>();
  let keepsPicture = false;

  const switchOn = () => {
    for (const track of switchedOff) track.selected = true;
    switchedOff.clear();
  };

  return {
    isOff: () => switchedOff.size > 0,
    switchOn,
    switchOff: () => {
      if (keepsPicture || !Array.from(media.audioTracks ?? []).some((track) => track.enabled)) return;
      for (const track of Array.from(media.videoTracks ?? []).filter(({ selected }) => selected)) {
        switchedOff.add(track);
        track.selected = false;
      }
    },
    keepOn: () => {
      keepsPicture = true;
      switchOn();
    },
  };
};

export type PictureSwitch = ReturnType<typeof createPictureSwitch>;
