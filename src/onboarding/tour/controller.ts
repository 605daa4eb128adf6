// When the tour opens: once for each account and client, and whenever the learner asks. The server remembers who has
// completed it. Until the server has confirmed that, a marker on the device does.

import { closestTo } from '../../core/elements';
import { listen } from '../../core/lifetime';
import { asText } from '../../core/values/outside';
import { localAddress } from '../../core/routing/page_address';
import { failureStatus, type JsonApi } from '../../core/session/transport';
import { deviceStorage, tryStore } from '../../core/storage/storage';
import { recordKey } from '../../core/storage/storage_keys';
import { TOUR_STATUS } from './addresses';
import { tourSteps } from './authored_steps';
import { mountGuide, type Guide, type GuideOptions } from './overlay';
import type { TourClient } from './overlay_view';

export interface TourOptions extends Pick<GuideOptions, 'root' | 'route' | 'navigate' | 'locate'> {
  /** The owner's key; empty when no tour may run. */
  account: () => string;
  platform: () => TourClient;
  /** Whether the current view has been drawn completely. */
  ready: () => boolean;
  request: JsonApi;
}

interface TourStatus {
  completed: boolean;
  /** The server's name for the tour, which has to be sent back. Absent when the server has no tour. */
  scope?: string;
}

/**
 * All that is known for one owner. A late answer writes into the record of the owner who asked, and so changes nothing
 * for the next.
 */
interface OwnersTour {
  owner: string;
  status?: TourStatus;
  asking?: boolean;
  saving?: boolean;
}

/** Removes the parameter from the address, so that a reload does not repeat the tour. */
const takeReplayWish = (): boolean => {
  const address = new URL(location.href);
  if (address.searchParams.get('guide') !== 'replay') return false;
  address.searchParams.delete('guide');
  history.replaceState(history.state, '', localAddress(address));
  return true;
};

export const createFirstLoginTour = ({ account, platform, ready, request, ...page }: TourOptions) => {
  let tour: OwnersTour = { owner: '' };
  let guide: Guide | undefined;

  const markerKey = ({ owner }: OwnersTour) => recordKey('bcnFirstLoginTourPending', 'v1', platform(), owner);
  const isPending = () => deviceStorage().getItem(markerKey(tour)) === '1';
  const forgetMarker = (of: OwnersTour) => tryStore(deviceStorage(), markerKey(of), null);

  const closeGuide = () => {
    guide?.close();
    guide = undefined;
  };

  const openGuide = (finish: () => void, fromHelp = false) => {
    guide ??= mountGuide({ ...page, steps: tourSteps(), platform: platform(), finish, fromHelp });
  };

  const save = async () => {
    const saved = tour;
    if (saved.owner !== account() || saved.saving) return;
    saved.saving = true;
    const reply = await request(TOUR_STATUS, { client: platform(), scope: saved.status?.scope }).catch(() => undefined);
    saved.saving = false;
    if (reply?.completed === true) forgetMarker(saved);
  };

  const complete = () => {
    tour.status = { ...tour.status, completed: true };
    tryStore(deviceStorage(), markerKey(tour), '1');
    closeGuide();
    void save();
  };

  const requestStatus = async (): Promise<TourStatus | undefined> => {
    try {
      const { completed, scope } = await request(`${TOUR_STATUS}?client=${platform()}`);
      if (typeof completed !== 'boolean' || !asText(scope)) return undefined;
      return { completed, scope: asText(scope) };
    } catch (failure) {
      return [404, 405].includes(failureStatus(failure)) ? { completed: true } : undefined;
    }
  };

  const loadStatus = async () => {
    const asked = tour;
    asked.asking = true;
    const status = await requestStatus();
    asked.asking = false;
    if (!status || asked !== tour || asked.owner !== account()) return;
    tour.status = status;
    if (!status.scope) return;
    if (status.completed) forgetMarker(tour);
    else if (isPending()) {
      status.completed = true;
      void save();
    }
    sync();
  };

  const sync = (): void => {
    if (account() !== tour.owner) {
      closeGuide();
      tour = { owner: account() };
    }
    if (!tour.owner || !ready()) return;
    if (guide) return guide.refresh();
    const view = page.route();
    if ((view === 'home' || view === 'inbox') && takeReplayWish()) return openGuide(closeGuide);
    if (tour.status?.completed || view !== 'home') return;
    if (tour.status) openGuide(complete);
    else if (!tour.asking) void loadStatus();
  };

  // The click also reaches the dispatcher, which marks the notification as read.
  listen(page.root, 'click', (event) => {
    const trigger = closestTo(event, '[data-first-login-guide]');
    if (!trigger || !account()) return;
    event.preventDefault();
    openGuide(closeGuide, trigger.dataset.firstLoginGuide !== 'replay');
  });
  listen(window, 'online focus', () => (account() && tour.status?.scope && isPending() ? void save() : sync()));

  return { sync };
};
