/*
 * Calculates the arm's-length interest on balances between a company and its partners, then the
 * VAT on it and the invoice total. Balances come either from ledger entries or from typed periods;
 * typed ones are turned into ledger movements so that both go through `faizliAdat` and
 * `interestOfDays`, which split the days wherever the rate changes. `hesaplaAdat` adds up the
 * resulting rows and regroups them by rate to explain the sum. One `VergiHesap` is passed through
 * all steps and gathers warnings, explanations and figures until `bitir` closes it. Day ranges run
 * from the first day up to, but not including, the end.
 */
import {
  type AdatOptions,
  adatBetween,
  computeAdat,
  type DatedAmount,
  foreignBalanceNotes,
} from '../../belge/muavin/adat.ts';
import { type EngineEntry, ledgerKeyOf } from '../../belge/muavin/entry.ts';
import { addDays, daysBetween } from '../../dates/iso-date.ts';
import { D, type Decimal, toMoney, ZERO } from '../../money/decimal.ts';
import { fromMinor, toMinor } from '../../money/minor.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import { TCMB_AVANS_FAIZ_KODU } from '../../parametre/codes.ts';
import type { FiscalYears } from '../../sirket/periods/fiscal-year.ts';
import { formatDateTR } from '../../text/dates.ts';
import { carpim, topla, toplam } from '../hesap/arithmetic.ts';
import { type KalemSecenekleri, type Kaynaklar, VergiHesap } from '../hesap/context.ts';
import type { InLira } from '../hesap/inputs.ts';
import type { VergiParametreSeti } from '../hesap/reader.ts';
import { sutunlar, type VergiSonuc } from '../hesap/result.ts';
import { formatKurus, ozetCumlesi, paraHucre, tlMetni, yuzdeMetni } from '../hesap/texts.ts';
import { kdvOrani } from '../kdv/rates.ts';
import { ADAT_YONU_ADLARI, type AdatInput } from './input.ts';

/**
 * The rate and the day basis are left out because they come from the input (`emsalKaynagi`,
 * `yillikFaizOrani`, `gunEsasi`) for ledger and typed periods alike.
 */
export type AdatMuavini = Omit<AdatOptions, 'rate' | 'dayBasis'> & { entries: readonly EngineEntry[] };
/**
 * `muavin` decides the source: when it is set, `donemler` isn't used for the rows. `yillar` serves
 * only the typed periods, which may cross the end of a fiscal year.
 */
type Girdi = Omit<InLira<AdatInput>, 'muavin'> & {
  muavin: AdatMuavini | null;
  yillar: Pick<FiscalYears, 'fiscalYearAt'>;
};
type Donem = Girdi['donemler'][number];

/** So many kuruş-days bore one rate. */
interface OranPayi {
  adat: Decimal;
  oran: Decimal | null;
  source: SourceRef | undefined;
}

/**
 * `faiz` is null when it can't be known, for want of a rate, and is not to be read as zero.
 * `cells` lacks the `adat` and `faiz` columns, which `hesaplaAdat` adds when it builds the table.
 */
interface Satir {
  adat: Decimal;
  faiz: Decimal | null;
  oranlar: readonly OranPayi[];
  sources: Kaynaklar;
  cells: Record<string, string | null>;
}

const ORAN_YOK = 'Yıllık emsal faiz oranını girin.';

export function hesaplaAdat(girdi: Girdi, set: VergiParametreSeti): VergiSonuc {
  const { muavin, donemler, gunEsasi, yon } = girdi;
  // ISO dates sort as text in calendar order, and `map` has already made a new array, so sorting
  // leaves the input alone. Without periods the day is undefined.
  const lastDay = muavin
    ? muavin.days.endDate
    : donemler
        .map(({ bitis }) => bitis)
        .sort()
        .at(-1);
  // This date is the fallback for the whole calculation; the interest itself uses the rate of each
  // day, not the rate of this date.
  const h = new VergiHesap('adat', set, girdi.hesapTarihi ?? lastDay ?? '');
  explainRate(h, girdi);
  // Ledger accounts are spared this check, as it concerns only ranges that a user typed.
  if (!muavin) warnOfOverlaps(h, donemler);
  const { rows, note } = muavin
    ? muavinSatirlari(h, girdi, muavin)
    : { rows: donemler.map((donem, index) => donemSatiri(h, girdi, donem, index)), note: '' };

  const adat = topla(rows.map((row) => row.adat));
  const oranlar = oranPaylari(rows);
  // The default is evaluated only if no row bore any adat. The rate of the calculation date is
  // then still looked up, so that the result can show one.
  const [only = oranOn(h, girdi, h.asOf), ...others] = oranlar;
  const rateSources = oranlar.length ? oranlar.map(({ source }) => source) : [only.source];
  const faiz = only.oran && toplam(...rows.map((row) => row.faiz));
  // With several rates, each weighs by its adat: 1,000 at 0.40 and 3,000 at 0.50 give 1,900 ÷
  // 4,000 = 0.475. The figure is for display; the interest isn't calculated from it.
  const oran = others.length
    ? toplam(...oranlar.map((pay) => pay.oran?.times(pay.adat)))?.dividedBy(adat)
    : only.oran;
  const kdvRate = kdvOrani(h, girdi.kdvOranTuru);
  const kdv = carpim(faiz, kdvRate.value);
  const fatura = toplam(faiz, kdv);
  const parts = oranlar.map((pay) => `${formatKurus(pay.adat)} adat × ${yuzdeMetni(pay.oran)} ÷ ${gunEsasi}`);
  // `faiz` is the sum of amounts already rounded, so working out this formula from its parts may
  // differ by a few kuruş.
  if (parts.length) h.adim(`Faiz = ${parts.join(' + ')} = ${tlMetni(faiz)} (her satır kuruşa yuvarlanır).`);
  h.adim(
    `KDV = ${tlMetni(faiz)} × ${yuzdeMetni(kdvRate.value)} = ${tlMetni(kdv)}; fatura toplamı ${tlMetni(fatura)}.`,
  );

  const balances = rows.flatMap((row) => row.sources);
  const sources = [...balances, ...rateSources];
  // A note from the ledger turns the money figures into estimates. The request to enter a rate is
  // made only where the user was to type one; a gap in the register isn't theirs to fill in that
  // field.
  const options: KalemSecenekleri = {
    ...(note && { status: 'tahmini', note }),
    eksikNotu: !only.oran && girdi.emsalKaynagi === 'elle' ? ORAN_YOK : undefined,
  };
  h.para('toplamAdat', 'Toplam adat (bakiye × gün)', adat, balances, options);
  h.oran('faizOrani', 'Yıllık emsal faiz oranı', oran ?? null, rateSources, {
    eksikNotu: options.eksikNotu,
    ...(others.length && { aciklama: 'Oran bu günler içinde değişti; adatla ağırlıklı ortalamasıdır.' }),
  });
  h.para('toplamFaiz', 'Emsal faiz', faiz, sources, { ...options, vurgu: true });
  h.para('hesaplananKdv', 'Faiz üzerinden hesaplanan KDV', kdv, [...sources, kdvRate.source], {
    ...options,
    vurgu: true,
  });
  h.para('faturaToplami', 'Fatura toplamı', fatura, [...sources, kdvRate.source], {
    ...options,
    vurgu: true,
  });
  // Typed periods show their two dates, while ledger rows show an average balance, since a ledger
  // balance moves within the year.
  h.tablo({
    key: 'adat',
    title: 'Adat dökümü',
    columns: sutunlar({
      cari: [muavin ? 'Cari' : 'Dönem', 'metin'],
      ...(!muavin && { baslangic: ['Başlangıç', 'tarih'], bitis: ['Bitiş', 'tarih'] }),
      gun: ['Gün', 'sayi'],
      bakiye: [muavin ? 'Ortalama bakiye' : 'Bakiye', 'para'],
      adat: ['Adat', 'para'],
      faiz: ['Faiz', 'para'],
    }),
    rows: rows.map((row) => ({ ...row.cells, adat: paraHucre(row.adat), faiz: paraHucre(row.faiz) })),
  });
  const sentence = `${ADAT_YONU_ADLARI[yon]} üzerinden emsal faiz ${tlMetni(faiz)}; KDV dahil ${tlMetni(fatura)}.`;
  return h.bitir(ozetCumlesi(fatura, 'emsal faiz', sentence));
}

/** One account has one balance on a day; rows of different partners bear different descriptions. */
function warnOfOverlaps(h: VergiHesap, donemler: readonly Donem[]): void {
  for (const rows of Map.groupBy(donemler, ({ aciklama }) => aciklama).values()) {
    // The empty string sorts before any date, so the first period of a group never gives a
    // warning.
    let last = '';
    for (const { baslangic, bitis } of rows.toSorted((a, b) => a.baslangic.localeCompare(b.baslangic))) {
      // Strictly earlier: the end day bears no interest, so a period may begin on the very day the
      // previous one ends.
      if (baslangic < last)
        h.uyari(
          `${formatDateTR(baslangic)} tarihinde başlayan dönem bir öncekiyle çakışıyor: ortak günlerde iki bakiye de faizlendirildi. Aynı ortağın bakiyesiyse tarihleri düzeltin, başka ortaksa açıklamasına adını yazın.`,
        );
      // Keeps the latest end so far, not that of the previous row. After January–June and a short
      // period in February, one starting in April is still seen to overlap the first.
      if (bitis > last) last = bitis;
    }
  }
}

/**
 * Must follow the same choice as `oranOn`: with `parametre` a typed rate is ignored, so the user
 * is told; a typed rate in use needs its basis stated.
 */
function explainRate(h: VergiHesap, { emsalKaynagi, yillikFaizOrani, emsalDayanagi }: Girdi): void {
  if (emsalKaynagi === 'parametre') {
    if (yillikFaizOrani) h.uyari('Defterdeki oran seçildiği için yazılan faiz oranı kullanılmadı.');
    h.adim('Emsal faiz olarak her günün kendi TCMB avans faiz oranı alındı.');
  } else if (!yillikFaizOrani) h.uyari(ORAN_YOK);
  else if (emsalDayanagi) h.adim(`Emsal oranın dayanağı: ${emsalDayanagi}`);
  else
    h.uyari(
      'Elle girilen emsal oranın dayanağını (örneğin kullanılan kredinin faizi) yazın; incelemede sorulur.',
    );
}

/**
 * Only the register's rate depends on `date`; a typed rate is the same for each day. A null rate
 * means unknown, and its source is then undefined in the typed case.
 */
function oranOn(
  h: VergiHesap,
  { emsalKaynagi, yillikFaizOrani }: Girdi,
  date: string,
): Omit<OranPayi, 'adat'> {
  if (emsalKaynagi === 'parametre') {
    const read = h.p.sayi(TCMB_AVANS_FAIZ_KODU, 'TCMB avans faiz oranı', date);
    return { oran: read?.value ?? null, source: read?.source };
  }
  const oran = yillikFaizOrani ? D(yillikFaizOrani) : null;
  return { oran, source: oran ? h.girdiOran('yillikFaizOrani', 'Yıllık emsal faiz oranı', oran) : undefined };
}

/** The yearly rate of each day. */
export interface DailyRate {
  /** The days after the first on which it changes, up to the last. */
  changes(first: string, next: string): readonly string[];
  /**
   * Called with the first day of a stretch and taken to hold for all of it, so `changes` has to
   * report each day on which the answer would differ.
   */
  on(day: string): Omit<OranPayi, 'adat'>;
}

/** The balance of one side from `first` up to `next`, split where the rate changes. The interest is rounded once. */
export function interestOfDays(
  entries: readonly DatedAmount[],
  side: 'positive' | 'negative',
  [first, next]: readonly [string, string],
  rate: DailyRate,
  daysOfYear: number,
) {
  // Each start ends the stretch before it, and `next` ends the last one. With no changes there is
  // a single stretch over the whole range.
  const starts = [first, ...rate.changes(first, next)];
  const oranlar = starts.flatMap((from, index): OranPayi[] => {
    const adat = fromMinor(adatBetween(entries, from, starts[index + 1] ?? next)[`${side}Adat`]);
    // Stretches without a balance are dropped before the rate is asked for, so a rate missing for
    // those days can't spoil the interest of the others.
    return adat.isZero() ? [] : [{ adat, ...rate.on(from) }];
  });
  // Interest is the sum of adat × rate, divided by the days of the year. 100,000 lira for 30 days
  // at 0.40 and 60 days at 0.50 gives 1,200,000 + 3,000,000 = 4,200,000; over 365 that is
  // 11,506.85. Rounding each stretch instead could shift the total by a kuruş.
  const weighted = toplam(...oranlar.map(({ adat, oran }) => oran?.times(adat)));
  return {
    adat: topla(oranlar.map(({ adat }) => adat)),
    faiz: weighted && toMoney(weighted.dividedBy(daysOfYear)),
    oranlar,
  };
}

const faizliAdat = (
  h: VergiHesap,
  girdi: Girdi,
  entries: readonly EngineEntry[],
  side: 'positive' | 'negative',
  days: readonly [string, string],
) =>
  interestOfDays(
    entries,
    side,
    days,
    {
      // A typed rate never changes, so the range stays in one piece.
      changes: (first, next) =>
        girdi.emsalKaynagi === 'parametre' ? h.p.degisimGunleri(TCMB_AVANS_FAIZ_KODU, first, next) : [],
      on: (day) => oranOn(h, girdi, day),
    },
    girdi.gunEsasi,
  );

/** What all rows together bore at each rate. */
function oranPaylari(rows: readonly Satir[]): OranPayi[] {
  // Decimals are objects, which a map compares by identity, so equal rates meet only as text.
  // Shares without a rate gather under undefined and keep their adat in the total.
  const byRate = Map.groupBy(
    rows.flatMap(({ oranlar }) => oranlar),
    ({ oran }) => oran?.toString(),
  );
  // The merged share keeps the source of the first one with that rate, even if later ones were
  // read from another entry.
  return [...byRate.values()].flatMap(([first, ...others]) =>
    first ? { ...first, adat: topla([first, ...others].map(({ adat }) => adat)) } : [],
  );
}

/** A typed balance as the two movements between which it stands. */
export const donemHareketleri = (donemler: readonly Donem[], accountCode: string): EngineEntry[] =>
  donemler.flatMap(({ baslangic, bitis, bakiye }, index) => {
    // A balance that isn't positive, or an end not after the start, gives no movements and
    // therefore no adat, instead of a negative one.
    if (!bakiye.greaterThan(0) || bitis <= baslangic) return [];
    const amount = toMinor(bakiye);
    const movement = (name: string, txDate: string, debit: boolean): EngineEntry => ({
      id: `donem-${index + 1}-${name}`,
      batchId: 'vergi-adat',
      accountCode,
      counterpartyCode: 'ORTAK',
      txDate,
      debitMinor: debit ? amount : 0n,
      creditMinor: debit ? 0n : amount,
    });
    // Accounts beginning with 1 are opened by a debit, others by a credit. For 131 that means a
    // debit on the first day and a credit on the end day; for 331 the two are swapped.
    const debitSide = accountCode.startsWith('1');
    return [movement('giris', baslangic, debitSide), movement('cikis', bitis, !debitSide)];
  });

function donemSatiri(h: VergiHesap, girdi: Girdi, donem: Donem, index: number): Satir {
  const { baslangic, bitis, bakiye, aciklama } = donem;
  const cari = aciklama ?? `${index + 1}. dönem`;
  // The account and the side belong together: the debit that opens 131 makes a positive balance,
  // the credit that opens 331 a negative one. Mixing them would find no adat.
  const [accountPrefix, side] =
    girdi.yon === 'ortaklardanAlacak' ? (['131', 'positive'] as const) : (['331', 'negative'] as const);
  const movements = donemHareketleri([donem], accountPrefix);
  if (bitis <= baslangic)
    h.uyari(`${cari}: bitiş tarihi başlangıçtan sonra olmadığı için adat hesaplanmadı.`);
  const years = [];
  // Splits the period at the end of each fiscal year, and each part's interest is rounded by
  // itself. With calendar years, 2024-11-01 to 2025-03-01 becomes 61 days up to 2025-01-01 and 59
  // days after it. When `bitis` isn't after `baslangic`, the loop doesn't run at all.
  for (let first = baslangic; first < bitis; ) {
    const { endDate } = girdi.yillar.fiscalYearAt(first);
    const next = endDate < bitis ? addDays(endDate, 1) : bitis;
    years.push(faizliAdat(h, girdi, movements, side, [first, next]));
    first = next;
  }
  const adat = topla(years.map((year) => year.adat));
  // Reversed dates would give a negative count, which is shown as 0 days to match the absent adat.
  const gun = Math.max(0, daysBetween(baslangic, bitis) ?? 0);
  const [from, to] = [formatDateTR(baslangic), formatDateTR(bitis)];
  h.adim(`${from} → ${to} (${gun} gün) × ${tlMetni(bakiye)} = ${formatKurus(adat)} adat.`);
  const source = src('girdi', `donem${index + 1}`, `${from} – ${to} bakiye ${tlMetni(bakiye)}`, {
    amount: bakiye,
    date: baslangic,
  });
  return {
    adat,
    faiz: toplam(...years.map(({ faiz }) => faiz)),
    oranlar: years.flatMap(({ oranlar }) => oranlar),
    sources: [source],
    cells: { cari, baslangic, bitis, gun: String(gun), bakiye: paraHucre(bakiye) },
  };
}

/** Only the days on which the balance stood on the chosen side count: the others are the partner's claim, or his debt. */
function muavinSatirlari(h: VergiHesap, girdi: Girdi, { entries, ...ledger }: AdatMuavini) {
  // The report supplies accounts, names, days and notes. It gets no rate because it would take a
  // single one, whereas the interest here follows the rate of each day.
  const report = computeAdat(entries, { ...ledger, rate: null });
  // Grouped by the same kind of key that the report's rows carry, so that each row finds its own
  // entries again below.
  const byKey = Map.groupBy(
    entries.filter(({ accountCode }) => accountCode.startsWith(ledger.accountPrefix)),
    ledgerKeyOf,
  );
  // The end is exclusive, so one day is added to keep the last day of the year in the count.
  const wholeYear = [ledger.days.startDate, addDays(ledger.days.endDate, 1)] as const;
  const [side, other] =
    girdi.yon === 'ortaklardanAlacak'
      ? (['positive', 'negative'] as const)
      : (['negative', 'positive'] as const);
  // These notes do double duty: each is a warning, and joined together they make the caller mark
  // its money figures as estimates. Those on foreign balances matter only when the register's rate
  // is used.
  const notes = [
    ...(report.totalAdat.note ? [report.totalAdat.note] : []),
    ...(girdi.emsalKaynagi === 'parametre' ? foreignBalanceNotes(report.rows) : []),
  ];
  for (const note of notes) h.uyari(note);
  if (!report.rows.length)
    h.uyari(`Muavinde ${ledger.accountPrefix} hesabının ${ledger.year} yılında bakiyesi yok.`);
  const rows = report.rows.map(({ key, name, state, adat: whole }): Satir => {
    const cari = name === key ? key : `${key} ${name}`;
    const gun = state[`${side}Days`];
    const { adat, faiz, oranlar } = faizliAdat(h, girdi, byKey.get(key) ?? [], side, wholeYear);
    if (state[`${other}Days`])
      h.uyari(
        `${cari}: bakiye ${state[`${other}Days`]} gün ters yöndeydi; bu günler hesaba katılmadı. Onlar için yönü değiştirip ayrıca hesaplayın.`,
      );
    // The average over the days on the chosen side: 1,000 for 10 days and 4,000 for 20 days give
    // 90,000 ÷ 30 = 3,000. An account with no such day gets zero instead of a division by zero.
    const bakiye = gun ? adat.dividedBy(gun) : ZERO;
    h.adim(`${cari}: ${gun} gün × ortalama ${tlMetni(bakiye)} = ${formatKurus(adat)} adat.`);
    return {
      adat,
      faiz,
      oranlar,
      sources: whole.sources,
      cells: { cari, gun: String(gun), bakiye: paraHucre(bakiye) },
    };
  });
  return { rows, note: notes.join(' ') };
}
