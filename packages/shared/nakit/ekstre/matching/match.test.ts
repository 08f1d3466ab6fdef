/*
 * Pins down how bank movements are paired with open records of the same amount, and in what order
 * records are offered when a user chooses by hand. The cases start from one payment of 100_00 made
 * on 15 January 2026 and vary its words, date or amount against records from a small builder.
 * Pairing answers with one line per movement in the order given, and a null key there means that
 * nothing was settled by itself. Gaps are counted from that shared date, so moving it changes what
 * nearly every case proves.
 */
import { expect, test } from 'vitest';
import { namesAnother as namesAnotherThan } from '../own-transfers.ts';
import type { ReconcileCandidate } from './candidates.ts';
import { matchLines, rankCandidates } from './match.ts';

/**
 * The defaults fit the movement below: money going out gives a signed amount of -100_00, the pool
 * in which that movement looks. With payDay null the gap is counted from dueDate alone. No party
 * is set, so rules about other people's records stay quiet until a case adds one.
 */
const record = (key: string, day: number, text = '', amountMinor = 100_00): ReconcileCandidate => ({
  key,
  id: key,
  text,
  title: text,
  amountMinor,
  dueDate: `2026-01-${String(day).padStart(2, '0')}`,
  payDay: null,
  table: 'cashflow_items',
  kind: 'odeme',
  direction: 'cikis',
  currency: 'TRY',
  version: 1,
});
const movement = {
  rowNo: 1,
  txDate: '2026-01-15',
  description: 'EFT YILDIZ LTD',
  counterparty: null,
  amountMinor: -100_00,
};

// Against the 15th, the first case has gaps of 2 and 1 days, so the nearer record wins although it
// has no words. Once that record carries another's name, it is left alone while the movement has a
// record of its own in time. In the tie both gaps are 1 and neither text helps, so nothing is
// taken and the second movement meets the same tie. Days 18 and 19 show the default tolerance: a
// gap of 3 fits, 4 doesn't.
test.each([
  ['the nearer date beats the better text', [record('a', 17, 'Yıldız'), record('b', 14)], ['b', 'a']],
  ['but not when it is another’s', [record('a', 17, 'Yıldız'), record('b', 14, 'Güneş')], ['a', 'b']],
  ['the text decides between equal gaps', [record('a', 14, 'Ay Ltd'), record('b', 16, 'Yıldız')], ['b', 'a']],
  ['a tie takes nothing', [record('a', 14), record('b', 16)], [null, null]],
  ['the tolerance is included, and a record is taken once', [record('a', 18), record('b', 19)], ['a', null]],
  [
    'a kuruş or the direction keeps apart',
    [record('a', 15, '', 100_01), { ...record('b', 15), direction: 'giris' as const }],
    [null, null],
  ],
])('%s', (_, records, keys) => {
  // The same movement goes in twice, so the second answer shows what is left after the first has
  // taken its record.
  expect(matchLines([movement, movement], records).map(({ candidateKey }) => candidateKey)).toEqual(keys);
});

// Record a is due on the very day but carries 4107, while the payment names 4163, which another
// record of this amount holds. Numbers are gathered from all candidates whatever their due date,
// so a stays ruled out even when b is 13 days away.
test.each([
  [17, 'b'],
  // Too far to be taken by itself: a user decides.
  [28, null],
])(
  'a payment that names an invoice by its number settles no other one of as much: due on the %i',
  (day, key) => {
    const named = { ...movement, description: 'EFT YILDIZ LTD FT 4163' };
    const records = [record('a', 15, 'Yıldız 4107'), record('b', day, 'Yıldız 4163')];
    expect(matchLines([named], records)[0]?.candidateKey).toBe(key);
  },
);

test.each([
  ['EFT KONYA YEM SAN', 'b'],
  ['ÇEK 7104 KONYA YEM SAN', 'a'],
])(
  'a transfer that names who is owed pays no cheque of a firm with a similar name: %s',
  (description, key) => {
    // The cheque is due on the day itself and would win by date. It is ruled out when the words
    // name a party other than paperOf, unless the movement speaks of a cheque, since a bank may
    // name whoever holds the paper now.
    const cheque = { ...record('a', 15, 'Çek 7104 Polatlı Yem'), paperOf: 'Polatlı Yem' };
    const records = [cheque, { ...record('b', 13, 'Konya Yem'), party: 'Konya Yem' }];
    expect(matchLines([{ ...movement, description }], records)[0]?.candidateKey).toBe(key);
  },
);

test.each([
  ['GİB TAHSİLAT KDV 2025/12', -100_791_00, 'a'],
  ['GİB TAHSİLAT KDV 2025/12', -100_792_00, null],
  ['GİB TAHSİLAT MTV', -100_791_00, null],
  ['EFT YILDIZ LTD', -100_791_00, null],
])(
  'a tax is paid with its return’s stamp duty, and with nothing else: %s %i',
  (description, amountMinor, key) => {
    // The record is found under two amounts: its own 100_000_00 and, with the duty of 791_00,
    // 100_791_00. One lira more finds no pool. The larger sum counts only if the movement says
    // that it pays a tax that fits, so MTV and a plain transfer fail at the right amount.
    const tax = { ...record('a', 15, 'KDV beyan ve ödemesi', 100_000_00), dutiesMinor: [791_00] };
    expect(matchLines([{ ...movement, description, amountMinor }], [tax])[0]?.candidateKey).toBe(key);
  },
);

test('the principal that a bank takes settles no supplier who is owed as much', () => {
  const taken = { ...movement, description: 'ROTATİF KREDİ ANAPARA TAHSİLAT' };
  const keyOf = (one: ReconcileCandidate) => matchLines([taken], [one])[0]?.candidateKey;
  const supplier = record('a', 15, 'Işık Elektrik');
  // The amount, date and words stay the same; the kind "taksit" makes it a loan's record, which
  // principal may settle without a likeness.
  expect([keyOf(supplier), keyOf({ ...supplier, table: 'installments', kind: 'taksit' })]).toEqual([
    null,
    'a',
  ]);
});

test('a payment leaves a record to the later one that names its payer, and takes what that one left', () => {
  const stranger = { ...movement, description: 'HAVALE AY' };
  const keysOf = (...records: ReconcileCandidate[]) =>
    matchLines([stranger, movement], records).map(({ candidateKey }) => candidateKey);
  // The stranger comes first in the list, but movements that name a record in time choose before
  // the others.
  expect(keysOf(record('a', 15, 'Yıldız'))).toEqual([null, 'a']);
  // The named payer takes a, which is nearer. It is then paired and no longer holds b back, so the
  // stranger may have b at a gap of one day.
  expect(keysOf(record('a', 15, 'Yıldız'), record('b', 16, 'Yıldız'))).toEqual(['b', 'a']);
});

test('of an invoice paid twice the first payment settles it, also where a bank lists the newest first', () => {
  // Pairing goes by date and not by place, yet the answers keep the input's order: the payment of
  // the 15th stands second and gets the record.
  const twice = [{ ...movement, txDate: '2026-01-16' }, movement];
  const matches = matchLines(twice, [record('a', 15, 'Yıldız')]);
  expect(matches.map(({ candidateKey }) => candidateKey)).toEqual([null, 'a']);
});

test('what names somebody else settles no record of a customer, but one that names nobody', () => {
  const namesAnother = namesAnotherThan('Örs Metal Sanayi A.Ş.', ['Ziraat Bankası'], ['Mehmet Demir']);
  const records = [
    { ...record('a', 15, 'Kira · Güneş Ltd.'), party: 'Güneş Ltd.' },
    record('b', 16, 'Fatura 12'),
  ];
  const takenBy = (description: string, counterparty: string | null = null) =>
    matchLines([{ ...movement, description, counterparty }], records, { namesAnother })[0]?.candidateKey;
  // Record a is a day nearer, so b wins only where a is refused because somebody else is named, in
  // the description or as counterparty. The company's own name, a branch or a bank doesn't count
  // as somebody else, so the last three fall back to the nearer date.
  expect([
    takenBy('EFT YILDIZ GIDA A.Ş.'),
    takenBy('FAST', 'Ali Veli'),
    takenBy('GELEN FAST MEHMET DEMİR'),
    takenBy('EFT GÜNEŞ LTD'),
    takenBy('ÖRS METAL SAN. KİRASI', 'ZİRAAT BANKASI'),
    takenBy('OSTİM SANAYİ ŞUBESİ HAVALE'),
    takenBy('EFT GARANTİ BANKASI A.Ş.'),
  ]).toEqual(['b', 'b', 'b', 'a', 'a', 'a', 'a']);
});

test.each([
  ['EFT MURAT İNŞAAT A.Ş.', 'Murat Gıda Ltd.', null],
  ['EFT MURAT İNŞAAT Fatura 17', 'Yıldız İnşaat', null],
  // Cut off by the bank, abbreviated, and without the trade.
  ['EFT MURAT GIDA PAZ', 'Murat Gıda Pazarlama', 'a'],
  ['EFT MURAT İNŞAAT', 'Murat İnş. Ltd.', 'a'],
  ['EFT MURAT İNŞAAT', 'Murat', 'a'],
  ['EFT MURAT KİRA BEDELİ', 'Yıldız İnşaat', null],
  // Nobody whom the company knows.
  ['EFT MURAT ELEKTRİK', 'Murat Gıda Ltd.', null],
  ['FAST EMİNE AKSOY AİDATI', 'Emine Yılmaz', null],
  ['FAST EMİNE YIL', 'Emine Yılmaz', 'a'],
])('of firms with a word in common, %s settles what %s owes: %s', (description, party, key) => {
  const owed = { ...record('a', 15, `Fatura 12 · ${party}`), party };
  // These firms are known though they owe nothing here, so a name can be recognised as another's.
  // With a single debtor for the amount, namesakes are looked at only because the rule also covers
  // round sums.
  const parties = ['Murat İnşaat A.Ş.', 'Murat Gıda Ltd.', 'Yıldız İnşaat'];
  const [match] = matchLines([{ ...movement, description }], [owed], { parties });
  expect(match?.candidateKey).toBe(key);
});

test('of two equal invoices a customer pays the one whose month he names, though the other is due nearer', () => {
  const party = 'Emine Yılmaz';
  const [march, april] = [
    record('a', 12, `Mart kirası · ${party}`),
    record('b', 15, `04/2026 kirası · ${party}`),
  ];
  const described = (description: string) =>
    matchLines(
      [{ ...movement, description }],
      [march, april].map((one) => ({ ...one, party })),
    )[0];
  // March rules out b, as a record of the same amount and party bears that month; a is then taken
  // at a gap of 3 days.
  expect(described('FAST EMİNE YILMAZ MART KİRASI')?.candidateKey).toBe('a');
  // No record bears May, so the month rules out nothing and the nearer date decides.
  expect(described('FAST EMİNE YILMAZ MAYIS KİRASI')?.candidateKey).toBe('b');
  // Invoices that tell of no month: he may mean the older one, so a user decides.
  const invoices = ['2025-12-15', '2026-01-15'].map((dueDate) => ({
    ...record(dueDate, 15, `Fatura · ${party}`),
    dueDate,
    party,
  }));
  const keyOf = (description: string) =>
    matchLines([{ ...movement, description }], invoices)[0]?.candidateKey;
  // Without a month in its text, an invoice counts for the month of its due date. December
  // therefore rules out the January invoice, and the December one is 31 days away, too far to be
  // taken.
  expect(keyOf('FAST EMİNE YILMAZ ARALIK KİRASI')).toBe(null);
  expect(keyOf('FAST EMİNE YILMAZ')).toBe('2026-01-15');
});

test('a customer whose whole name is given keeps his invoice from one who shares his first name', () => {
  const owed = { ...record('a', 15, 'Fatura LPH2026 · Emine Yılmaz'), party: 'Emine Yılmaz' };
  const texts = ['FAST EMİNE YILMAZ MAYIS HİZMET BEDELİ', 'HAVALE EMİNE'];
  const matches = matchLines(
    texts.map((description) => ({ ...movement, description })),
    [owed],
  );
  expect(matches.map(({ candidateKey }) => candidateKey)).toEqual(['a', null]);
});

// With lateDays at 15, a second pass runs after all movements have had their turn in time. In the
// second case b is due today, but a movement that names an overdue record leaves a stranger's
// alone, so b stays unpaid.
test.each([
  ['the one that the movement names', [record('a', 6, 'Yıldız'), record('b', 5, 'Ay')], ['a', null]],
  ['also where another owes as much today', [record('a', 6, 'Yıldız'), record('b', 15, 'Ay')], ['a', null]],
  ['but not what is due later', [record('a', 25, 'Yıldız')], [null, null]],
  // The second movement is in time for it.
  ['what another movement pays in time', [record('a', 10, 'Yıldız')], [null, 'a']],
  ['nor one of two alike', [record('a', 10, 'Yıldız'), record('b', 10, 'Yıldız')], [null, null]],
])('a late payment takes %s', (_, records, keys) => {
  // With a single record the second movement is dated the 11th, one day after a due date of the
  // 10th. It takes that record in the first pass, before the other's late claim is heard.
  const second = { ...movement, txDate: records.length === 1 ? '2026-01-11' : movement.txDate };
  const matches = matchLines([movement, second], records, { lateDays: 15 });
  expect(matches.map(({ candidateKey }) => candidateKey)).toEqual(keys);
});

// Paying a tax early needs three things: the movement names the same tax, the record is a tax
// payment and not a bill that mentions VAT, and the months don't contradict each other. January
// against "Şubat" fails the last.
test.each([
  ['VERGİ TAHSİLATI 0015 KATMA DEĞER VERGİSİ', 'KDV Beyannamesi ve ödemesi', 'vat'],
  ['VERGİ TAHSİLATI 0015 KDV GECİKME ZAMMI', 'KDV Beyannamesi ve ödemesi', null],
  ['SGK PRİM TAHSİLATI', 'KDV Beyannamesi ve ödemesi', null],
  ['VERGİ TAHSİLATI 0015 KDV 01/2026', 'Şubat KDV', null],
  ['VERGİ TAHSİLATI 0015 KDV', 'Kalan ödeme (KDV dahil)', null],
])('“%s” ten days before “%s” is due pays %s', (description, title, key) => {
  const vat = { ...record('vat', 20, title), title };
  const [match] = matchLines([{ ...movement, description }], [vat], { lateDays: 15 });
  expect(match?.candidateKey).toBe(key);
});

test('by hand, equal amounts come first however far, others only from the window', () => {
  const records = [
    record('near', 15, '', 90_00),
    record('alike', 25, 'Yıldız', 50_00),
    { ...record('equal', 15), dueDate: '2026-06-01' },
    { ...record('far', 15, 'Yıldız', 90_00), dueDate: '2026-06-01' },
    { ...record('overdue', 15, 'Yıldız', 500_00), dueDate: '2025-10-01' },
    { ...record('revolving', 15, '', 500_00), dueDate: '', anyDay: true },
    // Repaid in part long before it is due.
    { ...record('loan', 15, '', 500_00), kind: 'urun', dueDate: '2026-06-01' } as const,
  ];
  // "far" is dropped: its amount differs, it lies outside the window and it isn't due yet, so its
  // good likeness doesn't help. "overdue" stays for being alike and past due, "loan" for being a
  // product paid before its maturity. Among the unlike, gaps of 0 put "near" before "revolving" by
  // the smaller difference in amount, 10_00 against 400_00.
  expect(rankCandidates(movement, records).map(({ key }) => key)).toEqual([
    'equal',
    'alike',
    'overdue',
    'near',
    'revolving',
    'loan',
  ]);
});

test('of two planned taxes the one that a part payment names is offered first', () => {
  const paid = { ...movement, description: 'GİB TAHSİLAT MUHTASAR 2025/12', amountMinor: -40_00 };
  // KDV is due on the 14th and Muhtasar on the 13th, so by date alone KDV would lead; the named
  // tax is compared before the gap.
  const records = ['KDV', 'Muhtasar'].map((tax, at) =>
    record(tax, 14 - at, `${tax} 2025 Vergi dairesi (GİB)`),
  );
  expect(rankCandidates(paid, records).map(({ key }) => key)).toEqual(['Muhtasar', 'KDV']);
});

test('wages are offered their own record before a tax of the same month', () => {
  const paid = { ...movement, description: 'MAAŞ ÖDEMESİ 09/2025 22 KİŞİ', amountMinor: -40_00 };
  const records = ['Muhtasar · Eylül 2025 dönemi', 'Eylül personel maaşları'].map((title) =>
    record(title, 15, title),
  );
  expect(rankCandidates(paid, records)[0]?.title).toBe('Eylül personel maaşları');
});

// All three spellings are read as 09/2025 before months are compared.
test.each(['09/2025', '01.09.2025-30.09.2025', '202509'])(
  'tax of %s that is paid a month late is offered that month, and settles no other by itself',
  (period) => {
    const paid = { ...movement, description: `VERGİ TAHSİLATI MUHTASAR ${period}` };
    const records = ['Eylül', 'Ekim'].map((month, at) => ({
      ...record(month, 15, `Muhtasar · ${month} 2025 dönemi`),
      dueDate: ['2025-12-16', '2026-01-15'][at] ?? '',
    }));
    // October is due today but bears another month than the one named, and September is 30 days
    // off, beyond the tolerance.
    expect(matchLines([paid], records)[0]?.candidateKey).toBeNull();
    expect(rankCandidates(paid, records).map(({ key }) => key)).toEqual(['Eylül', 'Ekim']);
  },
);

test('whoever a payment names is offered before another of the same month', () => {
  const paid = { ...movement, description: 'EFT YILDIZ LTD OCAK 2026' };
  // Only a bears the named month, and only b the named party: likeness is compared before the
  // month.
  const records = [
    { ...record('a', 15, 'Güneş · Ocak 2026'), party: 'Güneş' },
    { ...record('b', 15, 'Yıldız Danışmanlık'), party: 'Yıldız' },
  ];
  expect(rankCandidates(paid, records).map(({ key }) => key)).toEqual(['b', 'a']);
});

test('a round sum that names its tax settles that one, though the tax office’s name holds only a part of it', () => {
  const paid = { ...movement, description: 'VERGİ TAHSİLATI 0033 KURUM GEÇİCİ VERGİ' };
  const title = 'Geçici Vergi Beyannamesi';
  // The payment shares just "vergi" with this party's name, which would make it a namesake's. A
  // tax office is excepted when the movement names the record's tax; the invoice below has an
  // ordinary party and gets no such exception.
  const tax = { ...record('tax', 15, `${title} Vergi dairesi (GİB)`), title, party: 'Vergi dairesi (GİB)' };
  expect(matchLines([paid], [tax])[0]?.candidateKey).toBe('tax');
  // A namesake's invoice is none, though both speak of its VAT.
  const invoice = { ...record('a', 15, 'Mal alımı (KDV dahil)'), party: 'Demir Gıda A.Ş.' };
  const other = { ...movement, description: 'EFT DEMİR ÇELİK KDV DAHİL FATURA' };
  expect(matchLines([other], [invoice])[0]?.candidateKey).toBeNull();
});
