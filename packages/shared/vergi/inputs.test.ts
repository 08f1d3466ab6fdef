/*
 * Checks which inputs the incentive, reduced corporate tax and VAT refund schemas turn down, and
 * with which messages. Each case lays a few fields over a small base input and compares the full
 * list of issues, so an extra or reordered issue fails too. One test also covers the defaults that
 * a parsed input receives.
 */
import { expect, test } from 'vitest';
import type { z } from 'zod';
import { indirimliKvInputSchema } from './indirimli-kv-input.ts';
import { kdvIadeInputSchema } from './kdv/inputs.ts';
import { tesvikInputSchema } from './tesvik-input.ts';

/**
 * Gives path and message pairs, with paths joined as in `belgeler.0.ilkDonemYili`, and an empty
 * list for valid input.
 */
const issuesOf = (schema: z.ZodType, value: unknown) =>
  (schema.safeParse(value).error?.issues ?? []).map(({ path, message }) => [path.join('.'), message]);

const yatirim = { sabitYatirimMinor: 100, hesapDonemiYili: 2025 };
const donem = { yatirimKazanciMinor: 1, digerKazancMinor: 0, yatirimTamamlandi: false };

// The case with 0.6 and 0.2 has both rates filled in but is still refused, as they look swapped.
// In the last case the zero replaces the base amount of 100, and 16 periods go one over the limit.
test.each([
  [{ oranKaynagi: 'program' }, [['program', 'Teşvik programını seçin.']]],
  [
    { oranKaynagi: 'bolge3305' },
    [
      ['bolge', 'Bölgeyi seçin.'],
      ['belgeTarihi', '2012/3305 belgesinin tarihini girin.'],
    ],
  ],
  [{ oranKaynagi: 'belge' }, [['belgeId', 'Teşvik belgesini seçin.']]],
  [
    { oranKaynagi: 'elle', elleYatirimaKatkiOrani: '0' },
    [['elleVergiIndirimOrani', 'Belgedeki vergi indirim oranını yazın.']],
  ],
  [
    { oranKaynagi: 'elle', elleYatirimaKatkiOrani: '0.6', elleVergiIndirimOrani: '0.2' },
    [['elleYatirimaKatkiOrani', expect.stringContaining('yer değiştirmiş olabilir')]],
  ],
  [
    { oranKaynagi: 'program', program: 'yerel', sabitYatirimMinor: 0, donemler: Array(16).fill(donem) },
    [
      ['sabitYatirimMinor', 'Sabit yatırım tutarı sıfırdan büyük olmalıdır.'],
      ['donemler', 'En fazla 15 dönem girilebilir.'],
    ],
  ],
])('an incentive calculation from %o lacks what its rate source needs', (input, issues) => {
  expect(issuesOf(tesvikInputSchema, { ...yatirim, ...input })).toEqual(issues);
});

const belgeId = '01JNQ0000AXXXXXXXXXXXXXXX8';
/**
 * The negative profit is deliberate input: a loss is allowed here.
 */
const kv = {
  yil: 2025,
  donem: '2025-Q2',
  senaryo: 'gerceklesen',
  kurumlar: { ticariBilancoKariMinor: -5 },
  donemKazanci: {},
};

test('a reduced tax calculation names its period and each certificate once', () => {
  // Checks only the fields named; an amount left out becomes null, not zero.
  expect(indirimliKvInputSchema.parse({ ...kv, belgeler: [{ belgeId }] })).toMatchObject({
    kurumTuru: 'genel',
    donemKazanci: { yatirimMinor: null },
    belgeler: [{ oncelik: 1, ilkDonemYili: null, tevsi: null }],
  });
  // 2025 from the period differs from 2024. Three equal ids leave a set of one, which gives a
  // single issue, not one for each repeat.
  expect(
    issuesOf(indirimliKvInputSchema, { ...kv, yil: 2024, belgeler: Array(3).fill({ belgeId }) }),
  ).toEqual([
    ['donem', 'Dönemin yılı hesap yılıyla aynı olmalıdır.'],
    ['belgeler', 'Aynı belge hesaba iki kez eklenemez.'],
  ]);
  // The year part still matches, so only the format is reported.
  expect(issuesOf(indirimliKvInputSchema, { ...kv, donem: '2025-Q5' })).toEqual([
    ['donem', 'Dönem YYYY ya da YYYY-Q1 … YYYY-Q4 biçiminde olmalıdır.'],
  ]);
  expect(issuesOf(indirimliKvInputSchema, { ...kv, belgeler: [{ belgeId, ilkDonemYili: 1999 }] })).toEqual([
    ['belgeler.0.ilkDonemYili', 'Yıl 2000 veya sonrası olmalıdır.'],
  ]);
});

test.each(['genel', 'istisna'])(
  'no yearly VAT refund is reckoned at a rate that is none of the reduced ones (%s)',
  (islemOranTuru) => {
    const refund = { tur: 'indirimliOran', donem: '2025', islemBedeliMinor: 1, islemOranTuru };
    // Only the path is compared, so the message may change freely.
    expect(issuesOf(kdvIadeInputSchema, refund).map(([path]) => path)).toEqual(['islemOranTuru']);
  },
);
