/*
 * Closes whatever a test file registered for closing, once its tests have ended, and loads the
 * longer default waits.
 */
import { afterAll } from 'vitest';
import { closeOpened } from './after-file.ts';
import './patient-waits.ts';

afterAll(closeOpened);
