/*
 * Pins which entries of a book dearOfStrangers picks as purchases far above the usual ones, and
 * which soldToStrangers picks as sales of the business's own old things. No amounts are passed: a
 * callback turns each entry into its kind, description, counterparty and price as a multiple of a
 * limit. Earlier entries and the business code come as options, so the same entry may be picked
 * for one trade and passed over for another. Both hand back the entries they were given, not what
 * the callback made of them.
 */
import { expect, test } from 'vitest';
import { dearOfStrangers, soldToStrangers } from './dear-purchases.ts';

/**
 * Multiples of the limit. The dearest usual cost is 3.5: a stranger's 4 lies above it and still
 * isn't picked, while 8, more than twice as much, is.
 */
const USUAL = {
  'Ege Kahve': 1.2,
  'Süt Çiftliği': 0.4,
  Aydem: 0.3,
  'Kuzey Plaza': 3.5,
  Turkcell: 0.1,
  Hijyen: 0.2,
};

// The optional last column is the description. Without it the seller's name stands there too, so
// that the entry tells nothing of what was bought. “Alış faturası” counts as telling nothing
// either, whereas “Makine tamiri” rules the entry out although seller and price stay the same.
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

// Trade and description decide together: “Dükkan tadilatı” is picked for 56.11.08 but not for
// 41.20.02, at the same price from the same seller. The last column is the kind, “gider” unless
// given.
test.each([
  ['Dükkan tadilatı', 'Usta Yapı', '56.11.08', 20, true],
  ['Dükkan tadilatı', 'Usta Yapı', '41.20.02', 20, false],
  ['Devir bedeli (hava parası)', 'Ali Er', '56.11.08', 25, true],
  ['Corolla', 'Toyota Plaza', '47.11.01', 125, true],
  ['Motor değişimi', 'Oto Has', '49.41.01', 15, true],
  ['Damper ve kasa yapımı', 'Kasa San.', '49.41.01', 18, true],
  ['Salkım domates ve sebze', 'Can Er', '56.11.08', 15, false],
  ['Boya badana', 'Usta Yapı', '56.11.08', 15, false],
  ['Gıda', 'Can Er', '56.11.08', 15, false],
  ['Poplin', 'Can Er', '14.13.01', 15, false, 'emtia_alis'],
  ['Hamur yoğurma', 'Can Er', '10.71.01', 15, true, 'emtia_alis'],
] as const)(
  'a description that names no running cost doesn’t hide the dearest purchase: %s of %s, bought by %s',
  (description, counterparty, naceCode, timesLimit, may, kind: 'gider' | 'emtia_alis' = 'gider') => {
    // Two entries at 0.05 make the third by far the dearest in each row, so a row that expects
    // nothing is decided by its words and trade, not by its price.
    const usual = { kind, description: 'Defter', counterparty: 'Kırtasiye', timesLimit: 0.05, isTaxed: true };
    const dear = { ...usual, description, counterparty, timesLimit };
    const found = dearOfStrangers([usual, usual, dear], (one) => one, { naceCode, sellsGoods: true });
    expect(found).toEqual(may ? [dear] : []);
  },
);

// The price must pass both the limit and the bills: “Kepenk” fails at 0.9, “Pleksi” at 1.5 because
// a bill stands at 1.7. At an equal 3.8 the making of a web site is picked and its hosting is not.
test.each([
  ['Kepenk', 5, true],
  ['Kepenk', 0.9, false],
  ['Umre turu', 7.5, true, null, 'Hira Turizm'],
  ['Umre turu', 7.5, false, '79.11.01'],
  ['Web sitesi yapımı', 3.8, true, null, 'Ak Yazılım Ltd. Şti.'],
  ['Web hosting', 3.8, false],
  ['Cam balkon', 5.8, true, '56.30.02'],
  ['Cam balkon', 5.8, false, '43.34.02'],
  ['Boya', 5.8, false, '96.21.01'],
  ['Pleksi', 1.5, false],
  ['Çadır kiralama', 5, false],
  ['Kurye çantası', 5, false],
] as const)(
  'bills that come again hide no purchase that is far above the others: %s for %s times the limit',
  (description, timesLimit, may, naceCode: string | null = null, counterparty: string | null = null) => {
    const other = { kind: 'gider' as const, counterparty: null, isTaxed: true };
    const bills = [1.7, 0.4, 0.3, 0.1].map((price) => ({
      ...other,
      description: `Fatura ${price}`,
      timesLimit: price,
      isBill: true,
    }));
    const dear = { ...other, description, counterparty, timesLimit };
    // The same description was already bought earlier for 0.5, which keeps “Kurye çantası” at 5
    // from being picked.
    const before = [{ ...other, description: 'Kurye çantası', timesLimit: 0.5 }];
    const found = dearOfStrangers([...bills, dear], (one) => one, { before, naceCode, sellsGoods: true });
    expect(found).toEqual(may ? [dear] : []);
  },
);

test('who buys several such things in a month buys them for his trade', () => {
  const entries = ['Pleksi', 'Vinil', 'Modül', 'Neon'].map((description, at) => ({
    kind: 'gider' as const,
    description,
    counterparty: null,
    timesLimit: 5 + at,
    isTaxed: true,
  }));
  // The helper trade is a const declared further down. It can be used here because test bodies run
  // after the module has loaded; in a test.each table above its declaration it would throw.
  const small = [0.1, 0.1, 0.1, 0.1, 0.1].map((timesLimit) => ({
    ...trade('gider', 'Su', timesLimit),
    isBill: true,
  }));
  const business = { naceCode: null, sellsGoods: true };
  expect(dearOfStrangers([...small, ...entries], (one) => one, business)).toEqual([]);
  // Two such purchases are both picked, while four in the line above yield none. Three is not
  // pinned.
  expect(dearOfStrangers([...small, ...entries.slice(2)], (one) => one, business)).toHaveLength(2);
});

/**
 * The counterparty doubles as the description, so only the name of the other side can tell what
 * was traded.
 */
const trade = (kind: 'gider' | 'emtia_alis' | 'gelir', counterparty: string, timesLimit: number) => ({
  kind,
  description: counterparty,
  counterparty,
  timesLimit,
  isTaxed: true,
});

// Against a usual 0.33, ÖZTAN's 5 is about fifteen times as much and is picked; 1.5, under five
// times, is not. An earlier purchase clears PİMAŞ at 5, but not PİMAŞ OTOMOTİV at 75.
test.each([
  ['a plumber’s car', '43.22.01', 'TOFAŞ OTO TİCARET A.Ş.', 75, true, 'gider'],
  ['a car whose seller has mended the old one', '43.22.01', 'PİMAŞ OTOMOTİV', 75, true, 'gider'],
  ['a tailor’s machine', '95.29.01', 'JUKİ MAKİNE A.Ş.', 5.7, true, 'gider'],
  ['a machine among all purchases as goods', '95.29.01', 'JUKİ MAKİNE A.Ş.', 5.7, true, 'emtia_alis'],
  ['what costs many times as much as anything else', '43.22.01', 'ÖZTAN A.Ş.', 5, true, 'gider'],
  ['a large order of material', '43.22.01', 'ÖZTAN A.Ş.', 1.5, false, 'gider'],
  ['a large order from the usual seller', '43.22.01', 'PİMAŞ', 5, false, 'gider'],
  ['a butcher’s fridge', '47.22.01', 'ARÇELİK A.Ş.', 1.1, true, 'emtia_alis'],
  ['a stationer’s computer', '47.62.01', 'TEKNOSA A.Ş.', 1.1, true, 'emtia_alis'],
  ['an appliance dealer’s goods', '47.54.01', 'ARÇELİK A.Ş.', 1.6, false, 'emtia_alis'],
  ['a car dealer’s car', '45.11.01', 'TOFAŞ OTO TİCARET A.Ş.', 75, false, 'gider'],
] as const)('few purchases tell as well: %s', (_, naceCode, seller, price, may, kind) => {
  // For the car dealer 60 is an ordinary purchase, so 75 is only a quarter more.
  const usual = naceCode.startsWith('45') ? 60 : 0.33;
  const before = [trade(kind, 'PİMAŞ', usual), trade(kind, 'PİMAŞ OTOMOTİV', 0.1)];
  const entries = [trade(kind, 'PİMAŞ', usual), trade(kind, seller, price)];
  const business = { before, naceCode, sellsGoods: true };
  expect(dearOfStrangers(entries, (one) => one, business)).toEqual(may ? entries.slice(1) : []);
});

// Either the buyer's name or the description may point to a vehicle: “Eski araba” sold to ALİ ER
// is picked, “Kalorifer tesisatı” at the same 17 is not.
test.each([
  ['UMUT OTO GALERİ LTD. ŞTİ.', 17, '43.22.01', true],
  ['UMUT OTO GALERİ LTD. ŞTİ.', 1.2, '43.22.01', false],
  ['UMUT OTO GALERİ LTD. ŞTİ.', 17, '45.11.01', false],
  ['AK İNŞAAT', 2, '43.22.01', false],
  ['UMUT OTO GALERİ LTD. ŞTİ.', 17, '43.22.01', true, 'Corolla'],
  ['ALİ ER', 17, '43.22.01', true, 'Eski araba'],
  ['ALİ ER', 17, '43.22.01', false, 'Kalorifer tesisatı'],
])(
  'an old van among the sales: %s for %s times the limit, sold by %s',
  (buyer, price, naceCode, may, text = buyer) => {
    // The month holds a single sale, so the usual level can only come from the earlier ones.
    const before = [trade('gelir', 'ECE AR', 0.33), trade('gelir', 'CAN SU', 0.1)];
    const entries = [{ ...trade('gelir', buyer, price), description: text }];
    expect(soldToStrangers(entries, (one) => one, { before, naceCode })).toEqual(may ? entries : []);
  },
);

// A word for a thing isn't enough: “Araç bakım seti” is goods, and “Tezgah satışı” is picked for
// 47.11.01 but not for 31.01.01, the price being equal.
test.each([
  ['Araç satışı', '47.11.01', 20, 1],
  // A garage drives a car of its own, too.
  ['Fiat Doblo 34 AB 12 satışı', '45.20.06', 20, 1],
  ['Demirbaş satışı', null, 2, 1],
  ['Fiorino 2014 model', '47.11.01', 20, 1],
  ['Eski buzdolabı satışı', '47.11.01', 6, 1],
  ['Tezgah satışı', '47.11.01', 6, 1],
  ['Tezgah satışı', '31.01.01', 6, 0],
  ['Araç satışı', '45.11.10', 20, 0],
  ['Kamyonet 34 AB 12', '49.41.01', 3, 0],
  ['Araç bakım seti', '47.11.01', 20, 0],
  ['Doblo satışı', '47.11.01', 20, 1],
  // Shirts.
  ['Polo satışı', '47.71.01', 3, 0],
])(
  'what a shop sells among its goods is told as its own old one: “%s”, %s',
  (description, naceCode, timesLimit, found) => {
    const usual = {
      kind: 'emtia_satis',
      description: 'Mal',
      counterparty: 'Kargo',
      timesLimit: 0.7,
      isTaxed: true,
    } as const;
    // The sale keeps the kind “emtia_satis” of the goods around it, so being booked as goods must
    // not hide it.
    const sale = { ...usual, description, counterparty: 'Murat Ak', timesLimit };
    expect(soldToStrangers([usual, sale, usual], (one) => one, { naceCode })).toHaveLength(found);
  },
);
