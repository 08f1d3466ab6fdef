/*
 * Checks which names of parent accounts a leaf takes on, and in what order, by passing short
 * account lists through withNamesAbove.
 */
import { expect, test } from 'vitest';
import { withNamesAbove } from './names-above.ts';

// Tax and cost parents come before the leaf's own name, foreign currency parents after it. A leaf
// whose own name already tells stays as it is, as "Kadıköy TL" does.
test.each([
  ['360.01 Stopaj, 360.01.01 Ocak', '360.01.01 Stopaj · Ocak'],
  ['770 Yönetim, 770.99 K.K.E.G., 770.99.01 Trafik cezaları', '770.99.01 K.K.E.G. · Trafik cezaları'],
  ['900 KKEG, 900.01 KKEG cezalar', '900.01 KKEG cezalar'],
  ['770 Yönetim, 770.01 Kira', '770.01 Kira'],
  ['102 Bankalar, 102.02 Döviz hesapları, 102.02.01 Kadıköy', '102.02.01 Kadıköy · Döviz hesapları'],
  ['320 Satıcılar, 320.02 Yurt dışı satıcılar, 320.02.01 Milano', '320.02.01 Milano · Yurt dışı satıcılar'],
  ['320 Satıcılar, 320.02 Yurt dışı satıcılar, 320.02.01 Ege GmbH', '320.02.01 Ege GmbH'],
  ['102 Bankalar, 102.02 TL ve USD hesapları, 102.02.01 Kadıköy', '102.02.01 Kadıköy'],
  ['102 Bankalar, 102.02 Döviz hesapları, 102.02.01 Kadıköy TL', '102.02.01 Kadıköy TL'],
  ['120 Alıcılar, 120.02 Euro Cam Ltd. Şti., 120.02.01 Merkez', '120.02.01 Merkez'],
])('of %s the last is known as %s', (accounts, known) => {
  // The first word is the code, so no name here may contain a comma followed by a space.
  const lines = accounts.split(', ').map((account) => {
    const [accountCode = '', ...name] = account.split(' ');
    return { accountCode, accountName: name.join(' ') };
  });
  // Only the last account counts; the whole list supplies its parents.
  const [leaf] = withNamesAbove(lines.slice(-1), lines);
  expect(`${leaf?.accountCode} ${leaf?.accountName}`).toBe(known);
});
