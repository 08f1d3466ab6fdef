import { expect, test } from 'vitest';
import { dearOfStrangers } from './dear-purchases.ts';

const USUAL = {
  'Ege Kahve': 1.2,
  'Süt Çiftliği': 0.4,
  Aydem: 0.3,
  'Kuzey Plaza': 3.5,
  Turkcell: 0.1,
  Hijyen: 0.2,
};

test.each([
  ['a café’s machine', '56.30.02', 'Barista Ekipman Ltd.', 8, true],
  ['a café’s furniture of a seller whose name tells nothing', '56.30.02', 'Öztan A.Ş.', 8, true],
  ['less than the limit', '56.30.02', 'Barista Ekipman Ltd.', 0.9, false],
  ['no more than the rent', '56.30.02', 'Öztan A.Ş.', 4, false],
  ['insurance', '56.30.02', 'Anadolu Sigorta A.Ş.', 8, false],
  ['a grocer’s goods', '47.11.01', 'Öztan A.Ş.', 8, false],
  ['a grocer’s cold store', '47.11.01', 'Kuzey Soğutma', 8, true],
  ['a machine dealer’s goods', '46.69.01', 'Barista Ekipman Ltd.', 8, false],
  ['an invoice that tells no goods', '56.30.02', 'Barista Ekipman Ltd.', 8, true, 'Alış faturası'],
  ['work that is told', '56.30.02', 'Barista Ekipman Ltd.', 8, false, 'Makine tamiri'],
  ['a regular seller', '56.30.02', 'Ege Kahve', 8, false],
])(
  'a cost far above the usual ones, of which only the seller is told: %s',
  (_, naceCode, seller, price, may, text = seller) => {
    const entries = [...Object.entries(USUAL), [seller, price] as const];
    const dear = dearOfStrangers(
      entries,
      ([name, timesLimit]) => ({
        kind: 'gider',
        description: name === seller ? text : name,
        counterparty: name,
        timesLimit,
        isTaxed: true,
      }),
      { naceCode, sellsGoods: true },
    );
    expect(dear).toEqual(may ? [[seller, price]] : []);
  },
);
