/*
 * Checks that an answer remembered inside a write that is undone isn't given afterwards, both for
 * a whole transaction and for a savepoint.
 */
import { expect, test } from 'vitest';
import { type DatabaseHandle, openDatabase, withTransaction } from '../connection.ts';
import { savepointIcinde } from '../history/savepoint.ts';
import { knownUntilWritten } from './known-until-written.ts';

const ways: Record<string, (handle: DatabaseHandle, step: () => void) => void> = {
  transaction: withTransaction,
  savepoint: ({ db }, step) => void savepointIcinde(db, 'adim', step),
};

test.each(Object.keys(ways))(
  'what was learnt of a write that its %s takes back is forgotten with it',
  (way) => {
    const handle = openDatabase();
    handle.sqlite.exec('CREATE TABLE t (x)');
    const answers = knownUntilWritten<number>();
    const undone = () =>
      ways[way]?.(handle, () => {
        handle.sqlite.exec('INSERT INTO t VALUES (1)');
        answers(handle.db).set('rows', 1);
        throw new Error('undone');
      });
    // The transaction passes the error on. The savepoint is called plainly, so an error leaving it
    // would fail the test.
    if (way === 'transaction') expect(undone).toThrow('undone');
    else undone();
    expect(answers(handle.db).get('rows')).toBeUndefined();
    // Remembering works again after the undoing, and a 0 is kept like any other answer.
    answers(handle.db).set('rows', 0);
    expect(answers(handle.db).get('rows')).toBe(0);
  },
);
