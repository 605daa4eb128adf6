// What every family of addresses is given to work with.

import type { FastifyInstance } from 'fastify';
import type { SmsCodes } from '../accounts/sign_in/sms_codes';
import type { Store } from './store';

export interface Services {
  store: Store;
  /** The clock for everything that lapses. Tests can shift it. */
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
  /** Whether the course services confirm a deletion right now. Here they always do, unless a test says otherwise. */
  sourcesConfirmDeletion(): boolean;
  /** Whether this authorisation must name a new media address. Here it never must, unless a test says otherwise. */
  mediaHasMoved(): boolean;
}

export type RouteFamily = (app: FastifyInstance, services: Services) => void;
