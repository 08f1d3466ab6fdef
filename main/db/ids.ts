import { monotonicFactory } from 'ulid';

const ulid = monotonicFactory();

/** A new record id: ids sort in the order in which they were made. */
export const newId = () => ulid();

export const nowIso = (date = new Date()) => date.toISOString();
