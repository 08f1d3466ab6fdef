import { expect, test } from 'vitest';
import { levhaEsle } from './tablo.ts';

test('a tax number that two records hold goes to the first, with a warning', () => {
  const targets = ['a', 'b'].map((anahtar) => ({ anahtar, vkn: '123 456 7890' }));
  expect(levhaEsle({ vkn: '1234567890', okunamamaNedeni: null }, targets)).toMatchObject({
    sonuc: 'eslesti',
    hedef: 'a',
    uyari: expect.stringContaining('birden çok kayıtta'),
  });
});
