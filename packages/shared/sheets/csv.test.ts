/*
 * Feeds whole CSV texts to `csvTextToMatrix`, so the guessed separator, the quotes and the line
 * ends are tested as they act on each other.
 */
import { expect, test } from 'vitest';
import { csvTextToMatrix } from './csv.ts';

// Of the two stray quotes, the first could close in the next line, but the joined text would have
// 3 cells and both lines already split into 3, so they stay two rows. `1;"Kira` splits into only 2
// and is joined with the line below.
test.each<[string, string, string[][]]>([
  ['as often as the comma, the semicolon parts', '100;1,5', [['100', '1,5']]],
  [
    'commas',
    '100,Kasa,5\n102,Bankalar,7',
    [
      ['100', 'Kasa', '5'],
      ['102', 'Bankalar', '7'],
    ],
  ],
  ['tabs between decimal commas', '100\tKasa\t1,5\t2,5', [['100', 'Kasa', '1,5', '2,5']]],
  [
    'tabs beside a name with commas',
    'Kod\tAd\tTutar\n120\tAda, Ay, Su, Yol\t1,50',
    [
      ['Kod', 'Ad', 'Tutar'],
      ['120', 'Ada, Ay, Su, Yol', '1,50'],
    ],
  ],
  [
    'tabs between amounts with grouped digits',
    '100\tKasa\t2,510,286,177.42',
    [['100', 'Kasa', '2,510,286,177.42']],
  ],
  ['no separator', '\ufeffMizan', [['Mizan']]],
  ['quotes', 'a;" b; ""c"" ";d"e;f"', [['a', 'b; "c"', 'de;f']]],
  ['a code kept from being a number', '="100.10";"="', [['100.10', '=']]],
  [
    'an open quote ends with its line',
    'a;"b;c\nd;e',
    [
      ['a', 'b;c'],
      ['d', 'e'],
    ],
  ],
  [
    'quoted cells that go on for some lines',
    'a;b;c\n1;"Kira\n""Ocak""; Şubat";"x\r\ny"\n2;"d";3',
    [
      ['a', 'b', 'c'],
      ['1', 'Kira\n"Ocak"; Şubat', 'x\ny'],
      ['2', 'd', '3'],
    ],
  ],
  [
    'stray quotes in two rows',
    '1;"Kasa;5\n2;Ekran 15";7\n3;"d";8',
    [
      ['1', 'Kasa;5'],
      ['2', 'Ekran 15;7'],
      ['3', 'd', '8'],
    ],
  ],
  ['any line end; empty lines', 'a;b\rc;d\r\n \r\ne;f\n\n', [['a', 'b'], ['c', 'd'], [], ['e', 'f']]],
  ['nothing', '', []],
])('%s', (_, text, rows) => {
  // A blank line between rows stays as an empty row, while empty ones at the end are dropped.
  expect(csvTextToMatrix(text)).toEqual(rows);
});
