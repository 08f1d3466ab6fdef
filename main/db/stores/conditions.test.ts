/*
 * Checks that `inOrder` with `turkishOrder` sorts in SQL exactly as `compareText` does in code.
 */
import { sql } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { compareText } from '#shared/text/folding.ts';
import { testDatabase } from '../../testing/test-core.ts';
import { inOrder, turkishOrder } from './conditions.ts';

test('the store sorts as the window does: by the Turkish alphabet, rows without a value last either way', () => {
  const { db } = testDatabase();
  const names = [
    'Çınar',
    'cam',
    'CEVİZ',
    'ığdır',
    'Hzr',
    'İnci',
    'ışık',
    'zeytin',
    'Öz',
    'oz',
    'şap',
    'Süt',
    'ud',
    'ün',
  ];
  // `json_each` makes rows of the names without a table. Its key, the position in the array,
  // settles ties: '' and null both count as empty, and '' at 0 precedes null at 15 in either
  // direction.
  const listed = (descending: boolean) =>
    db
      .all<{ value: string | null }>(
        sql`SELECT value FROM json_each(${JSON.stringify(['', ...names, null])})
            ORDER BY ${sql.join(inOrder({ by: 'ad', descending }, { ad: turkishOrder(sql`value`) }, [sql`key`]), sql`, `)}`,
      )
      .map(({ value }) => value);
  const sorted = names.toSorted(compareText);
  expect(listed(false)).toEqual([...sorted, '', null]);
  expect(listed(true)).toEqual([...sorted.toReversed(), '', null]);
});
