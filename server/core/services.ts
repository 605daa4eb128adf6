// What each family of addresses gets to work with.

import type { FastifyInstance } from 'fastify';
import type { SmsCodes } from '../accounts/sign_in/sms_codes';
import type { Store } from './store';

export interface Services {
  store: Store;
  /** The clock for everything that expires. Tests can shift it. */
  now(): number;
  /** Writes one line to the terminal. */
  print(line: string): void;
  smsCodes: SmsCodes;
  webFolder: string;
  development: boolean;
  /** While this is false, every account counts as having completed the guided tour. */
  showsTour: boolean;
  /** The credentials behind the sign-in screen's preview button, or null while that is off. */
  developmentLogin: { phone: string; code: string } | null;
  /** Whether the course services confirm a deletion at the moment. They always do, except in some tests. */
  sourcesConfirmDeletion(): boolean;
  /** Whether the authorisation has to name a new media address. It never has to, except in some tests. */
  mediaHasMoved(): boolean;
}

export type RouteFamily = (app: FastifyInstance, services: Services) => void;
