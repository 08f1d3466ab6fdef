/*
 * Sets a corporate tax return beside the results of the statements and builds sections with rows,
 * a status and remarks. The entry function passes the same input to one builder per topic and
 * leaves out those that return null for lack of data; thin capitalisation returns a section in
 * every case. A section with the status RISK also yields a warning made of its first remark, so
 * the order of the remarks matters. In the input null stands for unknown and zero is a real
 * amount, and many branches depend on that difference.
 */
import { type BeyannameMeta, beyannameTicariSonuc } from '#shared/belge/taninma/beyanname/meta.ts';
import { type Decimal, toMoney, toRatio, ZERO } from '#shared/money/decimal.ts';
import { formatTRY } from '#shared/text/display.ts';
import { formatFraction, formatNumberTR } from '#shared/text/numbers.ts';
import { THIN_CAP_EQUITY_BASIS_LABELS } from '#shared/uyum/compliance/thin-cap.ts';
import { matrahOf } from '#shared/vergi/kurumlar/bases.ts';
import type { ortuluSermayeDegerlendir } from '../../uyum/thin-cap.ts';

/** What a corporate tax return and the statements say together. */
export interface BeyannameAnalysis {
  bolumler: BeyannameSection[];
  uyarilar: string[];
}

export interface BeyannameSection {
  kod: string;
  baslik: string;
  durum: 'BILGI' | 'DIKKAT' | 'RISK';
  satirlar: { etiket: string; deger: string; not?: string }[];
  yorum: string[];
}

export interface BeyannameAnalysisInput {
  meta: BeyannameMeta;
  /** As the compliance tests judge it. */
  ortuluSermaye: Pick<
    ReturnType<typeof ortuluSermayeDegerlendir>,
    'amounts' | 'equityBasis' | 'outcome' | 'resultText'
  >;
  /**
   * Null when no legal multiple was found; thinCapitalisation then states no limit.
   */
  ortuluKatsayi: Decimal | null;
  ortuluKatsayiKaynak: string | null;
  /**
   * A fraction, as is the minimum rate below: amounts are multiplied by it directly, so 0.25 is 25
   * per cent.
   */
  kvOrani: Decimal | null;
  kvOraniKaynak: string | null;
  akvOrani: Decimal | null;
  akvOraniKaynak: string | null;
  /**
   * Zero means that no tax has been booked, which lets the return's own tax step in; null means
   * that nothing is known, and then it doesn't.
   */
  vergiKarsiligi: Decimal | null;
  vergiOncesiKar: Decimal | null;
  /** The part of it that the minimum tax leaves out as well. */
  istirakKazanci: Decimal;
}

export function buildBeyannameAnalysis(input: BeyannameAnalysisInput): BeyannameAnalysis {
  const bolumler = [
    profitDistribution(input),
    taxBurden(input),
    thinCapitalisation(input),
    foreignCurrency(input),
    nonDeductible(input),
    reducedTax(input),
  ].filter((section) => section !== null);
  // As the builders stand, only thinCapitalisation sets RISK. The fallback text serves a section
  // that has no remark.
  const uyarilar = bolumler
    .filter(({ durum }) => durum === 'RISK')
    .map(({ baslik, yorum }) => `${baslik}: ${yorum[0] ?? 'Beyan öncesi kontrol edin.'}`);
  return { bolumler, uyarilar };
}

/**
 * The key is left out altogether when the note is null or empty.
 */
const row = (etiket: string, deger: string, not?: string | null) => ({ etiket, deger, ...(not && { not }) });

/**
 * Drops amounts that are null and keeps those of zero, because a Decimal is an object and counts
 * as true.
 */
const amounts = (pairs: readonly (readonly [label: string, amount: Decimal | null])[]) =>
  pairs.flatMap(([label, amount]) => (amount ? [row(label, formatTRY(amount))] : []));

const UNTAXED_PROFIT =
  'Vergi karşılığı (691) henüz kaydedilmemiş: dağıtıma esas net kâr, vergi düşülünce belli olur.';

function profitDistribution({
  meta,
  vergiOncesiKar,
  vergiKarsiligi,
}: BeyannameAnalysisInput): BeyannameSection | null {
  const declared = beyannameTicariSonuc(meta);
  // True only for a profit with a provision of exactly zero. A loss without tax is no such case,
  // and neither is an unknown provision.
  const isUntaxed = vergiOncesiKar?.greaterThan(0) && vergiKarsiligi?.isZero();
  // A profit of 1,000 with a provision of 250 leaves 750. With a provision of 0 it stays null, so
  // that the untaxed 1,000 isn't shown as profit to distribute.
  const net = isUntaxed ? null : vergiOncesiKar && vergiKarsiligi && vergiOncesiKar.minus(vergiKarsiligi);
  const satirlar = amounts([
    ['Beyan edilen ticari bilanço sonucu', declared],
    ['Gelir tablosunda dönem kârı', vergiOncesiKar],
    ['Ayrılan vergi karşılığı', vergiKarsiligi],
    ['Dağıtıma esas net dönem kârı', net],
    ['Mahsup edilen geçmiş yıl zararı', meta.gecmisYilZarariMahsup],
  ]);
  if (!satirlar.length) return null;
  // Closed books have no income statement any more; the return still tells the year's result.
  const profit = net ?? declared ?? vergiOncesiKar;
  // For an untaxed profit the declared or pre-tax result only decides which sentence applies; the
  // extra remark then says that the net amount is still open.
  return {
    kod: 'KAR_DAGITIM',
    baslik: 'Kâr dağıtım tablosu',
    durum: 'BILGI',
    satirlar,
    yorum: profit
      ? [
          profit.greaterThan(0)
            ? 'Kâr dağıtılacaksa önce geçmiş yıl zararları ve yasal yedekler ayrılır (TTK md. 509 ve 519).'
            : 'Dağıtılabilir dönem kârı görünmüyor.',
          ...(isUntaxed ? [UNTAXED_PROFIT] : []),
        ]
      : [],
  };
}

/** What of a result is taxed, with or without the expenses that the law doesn't accept. */
const taxableOf = (result: Decimal, nonDeductible: Decimal | null, { meta }: BeyannameAnalysisInput) =>
  matrahOf({
    kar: result,
    kkeg: nonDeductible ?? ZERO,
    dusulebilir: ZERO,
    dusulemeyen: ZERO,
    zarar: meta.gecmisYilZarariMahsup ?? ZERO,
  });

/** The tax of the return itself, for books whose provision is booked only after it. */
function declaredTax({ meta, vergiKarsiligi, kvOrani }: BeyannameAnalysisInput): Decimal | null {
  const { matrahIndirimeEsas, indirimliMatrah } = meta;
  // A booked provision takes precedence, so this goes on only when it is exactly zero. With a
  // reduced base the single rate wouldn't give the tax, so no amount is derived.
  if (!vergiKarsiligi?.isZero() || !kvOrani || indirimliMatrah?.greaterThan(0)) return null;
  return matrahIndirimeEsas?.greaterThan(0) ? toMoney(matrahIndirimeEsas.times(kvOrani)) : null;
}

/** Whether the tax is what the rates ask of the profit. */
function taxBurden(input: BeyannameAnalysisInput): BeyannameSection | null {
  const { vergiOncesiKar, istirakKazanci } = input;
  const { kvOrani, kvOraniKaynak, akvOrani, akvOraniKaynak } = input;
  const declared = declaredTax(input);
  const tax = declared ?? input.vergiKarsiligi;
  // Leaves out years without a profit, and with them a division by zero or by a loss in the next
  // step.
  if (!vergiOncesiKar?.greaterThan(0) || !tax) return null;
  const burden = toRatio(tax.dividedBy(vergiOncesiKar));
  // Participation income is taken off the profit before the base is formed, and the non-deductible
  // expenses go in. If the base comes to 800, a rate of 0.1 asks for 80; a tax of 70 is then below
  // the minimum.
  const minimum =
    akvOrani &&
    toMoney(taxableOf(vergiOncesiKar.minus(istirakKazanci), input.meta.kkeg, input).times(akvOrani));
  // A tax equal to the minimum isn't below it. Without a minimum rate there is nothing to compare,
  // and the section only informs.
  const belowMinimum = minimum?.greaterThan(tax) ?? false;
  return {
    kod: 'VERGI_YUKU',
    baslik: 'Kurumlar vergisi yükü',
    durum: belowMinimum ? 'DIKKAT' : 'BILGI',
    satirlar: [
      row(
        declared ? 'Beyan edilen vergi / dönem kârı' : 'Vergi karşılığı / dönem kârı',
        formatFraction(burden),
      ),
      ...(kvOrani ? [row('Kurumlar vergisi oranı', formatFraction(kvOrani), kvOraniKaynak)] : []),
      ...(akvOrani ? [row('Asgari kurumlar vergisi oranı', formatFraction(akvOrani), akvOraniKaynak)] : []),
    ],
    yorum: belowMinimum
      ? [
          tax.isZero()
            ? `Vergi karşılığı (691) kaydedilmemiş; indirim ve istisnalardan önceki kazanç üzerinden asgari kurumlar vergisi ${formatTRY(minimum)}. Vergi doğmuyorsa indirim ve istisnaların asgari vergiye etkisini kontrol edin.`
            : `${declared ? 'Beyan edilen vergi' : 'Vergi karşılığı'}, indirim ve istisnalardan önceki kazanç üzerinden asgari kurumlar vergisinin (${formatTRY(minimum)}) altında; indirim ve istisnaların asgari vergiye etkisini kontrol edin.`,
          'Teknokent kazanç istisnası ile Ar-Ge ve tasarım indirimi asgari vergiyi de azaltır (KVK md. 32/C-2); karşılığı, onlardan kalan kazancın asgari vergisiyle karşılaştırın.',
          'Asgari kurumlar vergisi, ilk defa faaliyete başlayan kurumlara üç hesap dönemi boyunca uygulanmaz (KVK md. 32/C-5).',
        ]
      : [],
  };
}

function thinCapitalisation(input: BeyannameAnalysisInput): BeyannameSection {
  const declared = input.meta.ortuluSermaye;
  const { amounts: found, equityBasis, outcome, resultText } = input.ortuluSermaye;
  const { equity, debt, limit, excess } = found;
  // A missing part counts as zero in the sum. The row further down appears only when the return
  // has this table at all, so an absent table isn't shown as an expense of zero.
  const expense = (declared?.faizGideri ?? ZERO).plus(declared?.kurFarkiGideri ?? ZERO);
  // The part common to all outcomes; each return below adds its status and remarks.
  const section = {
    kod: 'ORTULU_SERMAYE',
    baslik: 'Örtülü sermaye',
    satirlar: [
      row('Öz sermaye', formatTRY(equity), THIN_CAP_EQUITY_BASIS_LABELS[equityBasis]),
      ...amounts([
        ['Ortaklara ve ilişkili kişilere borçlar (en yüksek)', debt],
        ['Ortak borçlarının faiz ve kur farkı gideri', declared && expense],
      ]),
      ...(input.ortuluKatsayi
        ? [row('Yasal kat', formatNumberTR(input.ortuluKatsayi, 0), input.ortuluKatsayiKaynak)]
        : []),
    ],
  };
  // Checked before the outcome and the excess, since a remark about the limit means nothing
  // without the multiple.
  if (!input.ortuluKatsayi)
    return {
      ...section,
      durum: 'DIKKAT',
      yorum: ['Örtülü sermaye katı yasal parametrelerde bulunamadı; sınır hesaplanmadı.'],
    };
  if (outcome === 'HESAPLANAMADI') return { ...section, durum: 'DIKKAT', yorum: [resultText] };
  if (excess.isZero())
    return {
      ...section,
      durum: 'BILGI',
      yorum: [`Ortaklara borçlar yasal sınırın (${formatTRY(limit)}) içinde.`],
    };
  // The expense belongs to the whole debt, so only the share of the excess is taken: with an
  // expense of 100, a debt of 1,000 and an excess of 300 it is 30. An excess other than zero must
  // come with a debt other than zero, or the division has no result.
  const share = toMoney(expense.times(excess).dividedBy(debt));
  return {
    ...section,
    durum: 'RISK',
    yorum: [
      `Ortaklara borçlar yasal sınırı ${formatTRY(excess)} aşıyor; aşan kısım örtülü sermaye sayılır (KVK md. 12).`,
      ...(share.greaterThan(0)
        ? [`KKEG: Aşan kısma düşen ${formatTRY(share)} faiz ve kur farkı gider yazılamaz (KVK md. 11/1-b).`]
        : []),
    ],
  };
}

/** The change of the exchange rates whose effect is shown. */
const RATE_SHOCK = '0.1';

function foreignCurrency({ meta }: BeyannameAnalysisInput): BeyannameSection | null {
  const positions = meta.yabanciPara;
  if (!positions) return null;
  const satirlar = amounts([
    ['ABD doları pozisyonu', positions.usdTl],
    ['Avro pozisyonu', positions.eurTl],
    ['Diğer döviz pozisyonu', positions.digerTl],
  ]);
  // Currencies offset each other: 500 in dollars and -800 in euros net to -300. A position that is
  // null counts as zero here, though it gets no row.
  const net = [positions.usdTl, positions.eurTl, positions.digerTl].reduce<Decimal>(
    (sum, position) => sum.plus(position ?? ZERO),
    ZERO,
  );
  // The sign is removed because the remark names the direction in words: a net of -300 gives an
  // expense of 30.
  const effect = toMoney(net.abs().times(RATE_SHOCK));
  return {
    kod: 'YABANCI_PARA',
    baslik: 'Yabancı para duyarlılığı',
    durum: net.lessThan(0) ? 'DIKKAT' : 'BILGI',
    satirlar,
    yorum: net.isZero()
      ? []
      : [
          `Kur ${formatFraction(RATE_SHOCK, 0)} yükselirse ${formatTRY(effect)} kur farkı ${net.lessThan(0) ? 'gideri' : 'geliri'} doğar.`,
        ],
  };
}

function nonDeductible(input: BeyannameAnalysisInput): BeyannameSection | null {
  const { meta, kvOrani, vergiOncesiKar } = input;
  const { kkeg, kkegKalemleri } = meta;
  // Only an unknown total leaves the section out; a total of zero is shown, without a remark.
  if (!kkeg) return null;
  const result = beyannameTicariSonuc(meta) ?? vergiOncesiKar;
  // In a year of loss they lower what is carried forward first.
  const base = result && taxableOf(result, kkeg, input);
  // The taxed part is the difference between the bases with and without these expenses. For a loss
  // of 100 and expenses of 150, bases of 50 and 0 leave 50 taxed, not 150. With no result to start
  // from, the whole total counts as taxed.
  const taxed = base ? base.minus(taxableOf(result, null, input)) : kkeg;
  // A donation is added to the profit, and what of it may be deducted is taken off again.
  const hasDeductions = base && meta.matrahIndirimeEsas?.lt(base);
  // The remark depends on the order of the tests: nothing to tax, then nothing taxed this year,
  // then the rate. When the return's own base is lower than the one worked out here, say 900
  // against 1,000, the extra tax is given as an upper bound. Without a rate no amount is named.
  return {
    kod: 'KKEG',
    baslik: 'Kanunen kabul edilmeyen giderler',
    durum: 'BILGI',
    satirlar: [
      row('Toplam', formatTRY(kkeg)),
      ...kkegKalemleri.map(({ ad, tutar }) => row(ad, formatTRY(tutar))),
    ],
    yorum: kkeg.isZero()
      ? []
      : taxed.isZero()
        ? ['Bu giderler zararı azaltır; bu dönem ek kurumlar vergisi doğurmaz.']
        : kvOrani
          ? [
              hasDeductions
                ? `Bu giderler en çok ${formatTRY(toMoney(taxed.times(kvOrani)))} ek kurumlar vergisi doğurur; bağış gibi beyannamede yeniden indirilen tutarlar bunu azaltır.`
                : `Bu giderler ${formatTRY(toMoney(taxed.times(kvOrani)))} ek kurumlar vergisi doğurur.`,
            ]
          : [],
  };
}

function reducedTax({ meta }: BeyannameAnalysisInput): BeyannameSection | null {
  const { indirimliMatrah } = meta;
  // Null and zero both leave the section out. An amount above zero is also what stops declaredTax
  // from applying the full rate.
  if (!indirimliMatrah?.gt(0)) return null;
  return {
    kod: 'INDIRIMLI_KV',
    baslik: 'İndirimli kurumlar vergisi',
    durum: 'BILGI',
    satirlar: [row('İndirime esas tutar', formatTRY(indirimliMatrah))],
    yorum: [
      'İndirimli oranın dayandığı teşvik belgesini ve yatırım tamamlama durumunu beyan öncesi kontrol edin.',
    ],
  };
}
