// The thread in which the server makes its clips.

import { answerJobs } from '../core/worker';
import { makeClip } from './clip_maker';

answerJobs(makeClip);
