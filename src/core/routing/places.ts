// How far down the learner has left each page, so that "back", the header's arrow and the tabs lead to the same place.

import { captureFocusDescriptor, findDescribed } from '../shell/focus';
import { tabs } from '../shell/tabs';
import { focusIsLost, focusQuietly, jumpTo } from '../elements';

interface Place {
  hash: string;
  top: number;
  focus: ReturnType<typeof captureFocusDescriptor>;
}

/** The pages on the way to the shown one, and the tabs, which keep their place wherever the learner goes. */
let places: Place[] = [];

const isTab = ({ hash }: Place): boolean => tabs.some(({ route }) => hash === `#${route}`);

export const forgetPlace = (hash: string): void => {
  places = places.filter((place) => place.hash !== hash);
};

/** Call it while the page is still drawn. */
export const leavePlace = (hash: string): void => {
  forgetPlace(hash);
  places.push({ hash, top: window.scrollY, focus: captureFocusDescriptor() });
};

/** Call it when the page has been drawn. A page that is opened anew begins at its top. */
export const returnToPlace = (hash: string): void => {
  const position = places.findIndex((place) => place.hash === hash);
  const place = places[position];
  if (!place) return;
  places = places.filter((other, index) => index < position || isTab(other));
  if (place.top === 0) return;
  jumpTo(place.top);
  if (place.focus && focusIsLost()) focusQuietly(findDescribed(document, place.focus));
};
