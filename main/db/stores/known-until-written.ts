import type { Db } from '../connection.ts';
import { dataVersionOf } from './history.ts';

/** Answers of each database by a key, until anything is written: a list asks the same for many of its rows. */
export function knownUntilWritten<Value>(): (db: Db) => Map<string, Value> {
  const answers = new WeakMap<Db, { state: string; known: Map<string, Value> }>();
  return (db) => {
    const state = dataVersionOf(db);
    const before = answers.get(db);
    if (before?.state === state) return before.known;
    const known = new Map<string, Value>();
    answers.set(db, { state, known });
    return known;
  };
}
