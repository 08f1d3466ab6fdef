import { AsyncLocalStorage } from 'node:async_hooks';
import { monotonicFactory } from 'ulid';
import { geciciIsaretle } from '#shared/contracts/temporary-company.ts';

const ulid = monotonicFactory();
const temporary = new AsyncLocalStorage<boolean>();

/** A new record id: ids sort in the order in which they were made. */
export const newId = () => (temporary.getStore() ? geciciIsaretle(ulid()) : ulid());

export const nowIso = (date = new Date()) => date.toISOString();

/** Ids made by the step, and by all that it awaits, carry the mark of the temporary company. */
export const runWithGeciciKimlik = <T>(step: () => T): T => temporary.run(true, step);

export const runOutsideGeciciKimlik = <T>(step: () => T): T => temporary.run(false, step);
