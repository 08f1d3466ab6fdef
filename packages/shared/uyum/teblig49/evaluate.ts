/*
 * Decides which of the entered amounts need certification and words the outcome for display.
 * Control starts in degerlendirTeblig49: it resolves the limits first, hands them with the amounts
 * to degerlendir, and turns that result into clause rows, check rows and a closing sentence. When
 * the limits can't be resolved the evaluation is null, yet the totals, clause rows and sentence
 * are still produced, so the helpers behind them accept null. Amounts travel as a map by item id,
 * and the tax, chosen by gv, selects which items count and which article is cited. Nothing is kept
 * between calls.
 */
import { sumOf } from '../../analiz/tablolar/lines/sums.ts';
import type { Decimal } from '../../money/decimal.ts';
import { type Figure, figure } from '../../money/figure.ts';
import { src } from '../../money/source-ref.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import { formatTRY } from '../../text/display.ts';
import {
  DIGER_IDLERI,
  KALEM_TANIMI,
  type Kalem,
  kalemlerOf,
  MUSTAKIL_IDLERI,
  teblig49Maddeleri,
} from './items.ts';
import { esikleriCoz, type ThresholdState } from './thresholds.ts';

/** Lira by item id; only an amount above zero counts as entered. */
export type Tutarlar = Readonly<Partial<Record<string, Decimal>>>;

/**
 * Walks the item list, not the amounts, so results keep the order of the items and an id that
 * isn't in the list is ignored. A missing, zero or negative amount drops the item, which means a
 * negative entry can't lower a total.
 */
const entered = (items: readonly Kalem[], tutarlar: Tutarlar) =>
  items.flatMap((item) => {
    const tutar = tutarlar[item.id];
    return tutar?.greaterThan(0) ? { ...item, tutar } : [];
  });
type Entered = ReturnType<typeof entered>[number];

const totalOf = (items: readonly Entered[]) => sumOf(items, ({ tutar }) => tutar);

/**
 * Sums the entered items among the ids and names each of them as a source. An id without a
 * definition is skipped, and when nothing was entered the sources are empty, which
 * degerlendirTeblig49 uses to leave out a row.
 */
export function toplamFigure(tutarlar: Tutarlar, ids: readonly string[], note: string): Figure {
  const items = entered(
    ids.flatMap((id) => KALEM_TANIMI.get(id) ?? []),
    tutarlar,
  );
  return figure(
    totalOf(items),
    items.map(({ id, ad, tutar }) => src('girdi', id, ad, { amount: tutar })),
    { unit: 'para', note },
  );
}

/** The first reason that holds makes the item mandatory. */
function judged(item: Entered, ...reasons: readonly (string | false)[]) {
  // A reason is either its text or false, so callers can write "condition && text". Their order
  // matters: only the first text is kept as the explanation.
  const reason = reasons.find((text) => text !== false);
  return {
    ...item,
    zorunlu: reason !== undefined,
    gerekce: reason ?? 'Tutar ve girdiği toplamlar eşikleri aşmıyor.',
  };
}

/**
 * Judges items group by group against limits that must already be resolved. An item can become
 * mandatory through its own amount or through a total it belongs to, so the totals are worked out
 * before any item is judged.
 */
export function degerlendir(
  tutarlar: Tutarlar,
  gv: boolean,
  { tekil, toplam, oto32 }: NonNullable<ThresholdState['esikler']>,
) {
  const groups = kalemlerOf(gv);
  const mustakil = entered(groups.mustakil, tutarlar);
  const diger = entered(groups.diger, tutarlar);
  // All comparisons are strict: a total equal to the limit triggers nothing. The applications are
  // in none of these sums, and out-of-scope items aren't either.
  const tetik = {
    a: mustakil.some(({ tutar }) => tutar.greaterThan(tekil)),
    b: totalOf(mustakil).greaterThan(toplam),
    c: totalOf(diger).greaterThan(toplam),
    cc: totalOf([...mustakil, ...diger]).greaterThan(toplam),
  };
  // Gives for example "(md. 8/3-b)" for the corporate tax and "(md. 4/3-b)" for the income tax.
  const clause = (letter: string) => `(md. ${teblig49Maddeleri(gv).esik}/3-${letter})`;
  const exceeds = (what: string, limit: Decimal, letter: string) =>
    `${what} ${formatTRY(limit)} eşiğini aşıyor ${clause(letter)}.`;
  // Either false or the finished text, shared by both groups below, because the grand total makes
  // the separate rows and the “Diğer” rows mandatory alike.
  const together = tetik.cc && exceeds('Müstakil ve “Diğer” satırlarının genel toplamı', toplam, 'ç');
  // With limits of 500 and 1000, amounts of 600 and 450 total 1050: the first item is explained by
  // clause a, the second by clause b, although b holds for both.
  const sonucMustakil = mustakil.map((item) =>
    judged(
      item,
      item.tutar.greaterThan(tekil) && exceeds('Tutar tek başına', tekil, 'a'),
      tetik.b && exceeds('Müstakil satırların toplamı', toplam, 'b'),
      together,
    ),
  );
  const sonucDiger = diger.map((item) =>
    judged(item, tetik.c && exceeds('“Diğer” satırlarının toplamı', toplam, 'c'), together),
  );
  // Only u1 has a limit. Any other entered application is mandatory at whatever positive amount,
  // under clause d for the income tax and e for the corporate tax.
  const sonucUyg = entered(groups.uygulama, tutarlar).map((item) =>
    judged(
      item,
      item.id === 'u1'
        ? item.tutar.greaterThan(oto32) && exceeds('Yararlanılan vergi indirimi', oto32, 'd')
        : `Tutar sınırı olmaksızın tasdike tabidir ${clause(gv ? 'd' : 'e')}.`,
    ),
  );
  // The count, the ids and the three-month flag all come from this one list, so they can't
  // disagree.
  const mandatory = [...sonucMustakil, ...sonucDiger, ...sonucUyg].filter(({ zorunlu }) => zorunlu);
  // Items outside the scope are passed on in sonucX without being judged. Item a4 alone sets
  // ucAyVar, which adds the three-month period to the closing sentence.
  return {
    gv,
    tetik,
    sonucMustakil,
    sonucDiger,
    sonucUyg,
    sonucX: entered(groups.kapsamDisi, tutarlar),
    tasdikZorunlu: mandatory.length > 0,
    zorunluSayisi: mandatory.length,
    zorunluIdler: mandatory.map(({ id }) => id),
    ucAyVar: mandatory.some(({ id }) => id === 'a4'),
  };
}
type Evaluation = ReturnType<typeof degerlendir>;

export function bentDurumlari(evaluation: Evaluation | null, gv: boolean) {
  // With a null evaluation the triggers are undefined and the applications empty, so all rows
  // still appear, through the default in row, as not triggered.
  const { tetik, sonucUyg = [] } = evaluation ?? {};
  // Being entered isn't enough: u1 is listed even below its limit, so zorunlu is tested too.
  const applied = (...ids: string[]) => sonucUyg.some(({ id, zorunlu }) => zorunlu && ids.includes(id));
  const row = (bent: string, baslik: string, tetiklendi = false) => ({
    bent,
    madde: `md. ${teblig49Maddeleri(gv).esik}/3-${bent}`,
    baslik,
    tetiklendi,
  });
  // Clauses a to ç are common to both taxes. After them clause d means a different application for
  // each tax, and clause e exists for the corporate tax alone.
  return [
    row('a', 'Müstakil satırdaki bir kalem tekil eşiği aşıyor', tetik?.a),
    row('b', 'Kapsamdaki kalemlerin toplamı toplam eşiği aşıyor', tetik?.b),
    row('c', '“Diğer” satırları tek başına veya toplamda toplam eşiği aşıyor', tetik?.c),
    row('ç', 'Müstakil satırlar ile “Diğer” satırlarının genel toplamı toplam eşiği aşıyor', tetik?.cc),
    ...(gv
      ? [row('d', 'GVK 32/A indirimli gelir vergisi (tutar sınırı olmaksızın)', applied('gu1'))]
      : [
          row('d', 'KVK 32/6-7-8 kapsamında yararlanılan toplam vergi indirimi eşiği aşıyor', applied('u1')),
          row(
            'e',
            'KVK 32/A veya asgari tamamlayıcı kurumlar vergisi (tutar sınırı olmaksızın)',
            applied('u2', 'u3'),
          ),
        ]),
  ];
}

export function sonucCumlesi(evaluation: Evaluation | null, noAmount: boolean): string {
  // Tested first, since an evaluation without amounts would otherwise read as "not mandatory". It
  // also wins over missing limits.
  if (noAmount)
    return 'Hiçbir tutar girilmedi. Lütfen beyannamenizdeki istisna, indirim ve uygulama tutarlarını girip değerlendirmeyi yeniden yapın.';
  if (!evaluation)
    return 'Eşik parametreleri Parametreler defterinde bulunmadığı için değerlendirme yapılmadı.';
  const { gv, zorunluSayisi, ucAyVar } = evaluation;
  if (!zorunluSayisi)
    return `SONUÇ: Girilen tutarlara göre 49 No.lu Tebliğ kapsamında YMM tasdik raporu ZORUNLU DEĞİLDİR. Dilerseniz ihtiyari olarak tasdik yaptırabilirsiniz (md. ${teblig49Maddeleri(gv).esik}/5).`;
  const declaration = gv ? 'gelir vergisi beyannamesi' : 'kurumlar vergisi beyannamesi';
  const threeMonths = ucAyVar ? ' (KVK 5/1-d-4 istisnası için ÜÇ AY içinde)' : '';
  return `SONUÇ: ${zorunluSayisi} kalem için YMM TASDİK RAPORU ZORUNLUDUR. Rapor, ${declaration} ile birlikte veya beyanname verme süresinin bitimini takip eden İKİ AY içinde${threeMonths} Dijital Vergi Dairesi üzerinden elektronik ortamda gönderilmelidir.`;
}

/**
 * Where the amount or the limit has no value, asildi is that missing value and not false, so
 * "unknown" stays distinct from "not exceeded".
 */
const check = (anahtar: string, baslik: string, tutar: Figure, esik: Figure) => ({
  anahtar,
  baslik,
  tutar,
  esik,
  asildi: tutar.value && esik.value && tutar.value.greaterThan(esik.value),
});

interface Check {
  tutarlar: Tutarlar;
  gv: boolean;
  yil: number;
  asOf: string;
  parametreler: ParameterSet;
}

/** Whether the declared amounts need a sworn adviser's certification report, and under which clause. */
export function degerlendirTeblig49({ tutarlar, gv, yil, asOf, parametreler }: Check) {
  const esik = esikleriCoz(parametreler, asOf, yil);
  // Null limits pass straight through as a null evaluation, which gives durum the value 'eksik'
  // below.
  const degerlendirme = esik.esikler && degerlendir(tutarlar, gv, esik.esikler);
  const { toplam, oto32 } = esik.figures;
  const md = teblig49Maddeleri(gv).esik;
  // Computed apart from the evaluation, so the totals and their sources are available even when
  // the limits are not.
  const toplamlar = {
    mustakil: toplamFigure(tutarlar, MUSTAKIL_IDLERI(gv), 'Kapsamdaki müstakil satırların toplamı'),
    diger: toplamFigure(tutarlar, DIGER_IDLERI(gv), '“Diğer” satırlarının toplamı'),
    genel: toplamFigure(
      tutarlar,
      [...MUSTAKIL_IDLERI(gv), ...DIGER_IDLERI(gv)],
      'Müstakil + “Diğer” satırları',
    ),
  };
  // The income tax has no such reduction: the empty id list leaves no sources, and the oto32 check
  // is then omitted. The same happens when u1 wasn't entered.
  const reduction = toplamFigure(
    tutarlar,
    gv ? [] : ['u1'],
    'KVK 32/6-7-8 kapsamında yararlanılan toplam vergi indirimi',
  );
  // The no-amount test looks at all amounts, including out-of-scope ones, so entering only x2
  // yields the "not mandatory" sentence and not the request for amounts. The final flatMap drops
  // warnings that are false or empty.
  return {
    durum: degerlendirme ? ('hesaplandi' as const) : ('eksik' as const),
    gv,
    yil,
    asOf,
    esik,
    degerlendirme,
    toplamlar,
    kontroller: [
      check(
        'mustakil',
        `Kapsamdaki müstakil satırlar toplamı (md. ${md}/3-a, b)`,
        toplamlar.mustakil,
        toplam,
      ),
      check('diger', `“Diğer” satırları toplamı (md. ${md}/3-c)`, toplamlar.diger, toplam),
      check('genel', `Genel toplam — müstakil + diğer (md. ${md}/3-ç)`, toplamlar.genel, toplam),
      ...(reduction.sources.length
        ? [check('oto32', 'KVK 32/6-7-8 vergi indirimi (md. 8/3-d)', reduction, oto32)]
        : []),
    ],
    bentler: bentDurumlari(degerlendirme, gv),
    sonucCumlesi: sonucCumlesi(
      degerlendirme,
      !Object.values(tutarlar).some((amount) => amount?.greaterThan(0)),
    ),
    uyarilar: [
      esik.uyari,
      esik.dogrulanmali &&
        'Eşik parametrelerinden en az biri henüz onaylanmadı (Doğrulanmalı). Parametreler ekranında dayanağıyla karşılaştırıp giren kişiden farklı bir yetkiliye onaylatın.',
    ].flatMap((warning) => warning || []),
  };
}
