import type { Db } from '../connection.ts';

/** Differs after every write, by this connection or by another one, and after one is taken back. */
const stateOf = (db: Db): string =>
  `${db.statements.timesTakenBack}|${
    db.statements
      .prepare("SELECT total_changes() || '|' || (SELECT data_version FROM pragma_data_version) AS state")
      .get()?.state
  }`;

/** Answers of each database by a key, until anything is written: a list asks the same for many of its rows. */
export function knownUntilWritten<Value>(): (db: Db) => Map<string, Value> {
  const answers = new WeakMap<Db, { state: string; known: Map<string, Value> }>();
  return (db) => {
    const state = stateOf(db);
    const before = answers.get(db);
    if (before?.state === state) return before.known;
    const known = new Map<string, Value>();
    answers.set(db, { state, known });
    return known;
  };
}

/** What is worked out of a record, once until anything is written. */
export function knownOfRecord<Row extends { id: string }, Value>(
  find: (db: Db, row: Row) => Value,
): (db: Db, row: Row) => Value {
  const answers = knownUntilWritten<{ value: Value }>();
  return (db, row) => {
    const known = answers(db);
    const found = known.get(row.id) ?? { value: find(db, row) };
    known.set(row.id, found);
    return found.value;
  };
}

/** A list that one calculation asks for again and again, read once until anything is written. */
export function readOnce<Filter, Row>(
  read: (db: Db, filter: Filter) => readonly Row[],
): (db: Db, filter: Filter) => readonly Row[] {
  const lists = knownUntilWritten<readonly Row[]>();
  return (db, filter) => {
    const known = lists(db);
    const key = JSON.stringify(filter);
    const rows = known.get(key) ?? read(db, filter);
    known.set(key, rows);
    return rows;
  };
}
