// Older scripts have stored the whole sentence with each practice event, and a year of them fills a device.

import { sharedVersions, shortened } from '../../accounts/cloud/shared_versions';
import { narrowJson } from '../../core/storage/narrow_json';
import { storedKeys, tryStore } from '../../core/storage/storage';
import { accountNamedBy } from '../../core/storage/storage_keys';
import { parseJson } from '../../core/values/outside';
import { damagedStudyText } from './study_work';

const STUDY = 'bcnCourseStudyV1';

/** Shortens the events of all learners on the device. A damaged record stays as it is. */
export const shortenStoredEvents = (storage: Storage): void => {
  const marks = new Map<string, string>();
  const keys = storedKeys(storage);
  for (const key of keys.filter((key) => key.startsWith(`${STUDY}:`))) {
    const text = storage.getItem(key);
    // Most starts find nothing to do, and should not have to parse hundreds of lessons for that.
    if (!text?.includes('"cueKey":"cue:') || damagedStudyText(storage, key) !== undefined) continue;
    const { value } = shortened({ kind: STUDY, value: parseJson(text) }, marks);
    tryStore(storage, key, narrowJson(JSON.stringify(value)));
  }
  if (marks.size === 0) return;
  const synchronised = keys.filter((key) => key.startsWith('bcnCloudConflictV1:')).map(accountNamedBy);
  for (const account of new Set(synchronised)) sharedVersions(storage, account).renew(marks);
};
