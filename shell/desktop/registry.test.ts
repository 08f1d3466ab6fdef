/*
 * Checks that exportedText reads a quoted value and a hex one broken over two lines, and gives
 * undefined for a name the export lacks.
 */
import { expect, test } from 'vitest';
import { exportedText } from './registry.ts';

test('a folder with Turkish letters is read from either form of an exported value', () => {
  const exported = [
    '"Desktop"="D:\\\\Çağrı\\\\Masaüstü"',
    '"Personal"=hex(2):44,00,3a,00,5c,00,\\',
    '  5e,01,31,01,6b,00,00,00',
  ].join('\r\n');
  const values = ['Desktop', 'Personal', 'Fonts'].map((name) => exportedText(exported, name));
  expect(values).toEqual(['D:\\Çağrı\\Masaüstü', 'D:\\Şık', undefined]);
});
