import { expect, test } from 'vitest';
import { testBooks } from '../../testing/test-books.ts';
import { testDatabase } from '../../testing/test-core.ts';
import { withTransaction } from '../connection.ts';
import { knownUntilWritten } from './known-until-written.ts';

test('what was learnt of a write that is taken back is forgotten with it', () => {
  const database = testDatabase();
  const books = testBooks(database);
  const answers = knownUntilWritten<number>();
  const undone = () =>
    withTransaction(database, () => {
      books.company('ADA');
      answers(database.db).set('companies', 1);
      throw new Error('undone');
    });
  expect(undone).toThrow('undone');
  expect(answers(database.db).get('companies')).toBeUndefined();
  answers(database.db).set('companies', 0);
  expect(answers(database.db).get('companies')).toBe(0);
});
