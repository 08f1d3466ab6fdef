import type { Db } from './connection.ts';

const mainOf = new WeakMap<Db, Db>();

/** The temporary company has a database of its own, without the data that all companies share. */
export const setSharedData = (temporary: Db, main: Db): void => void mainOf.set(temporary, main);

/** Where the data lies that belongs to no company, whichever company is asked about. */
export const sharedDataOf = (db: Db): Db => mainOf.get(db) ?? db;
