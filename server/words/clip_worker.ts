// The thread in which the server speaks its clips.

import { answerJobs } from '../core/worker';
import { makeClip } from './clip_maker';

answerJobs(makeClip);
