/*
 * Reckons provisional tax period by period, with amounts that run from the start of the fiscal
 * year rather than for the quarter alone. The periods are sorted and checked against the company's
 * quarters, an opening balance is settled, and each period is then taxed on its whole base to
 * date. What the periods before it took is subtracted, and the running balance passes on to the
 * next. The headline amounts are those of the last period; the table shows all of them. Unknown
 * amounts travel as null, so that they aren't mistaken for zero.
 */
import { type Decimal, ZERO } from '../../money/decimal.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { lawDayWithin } from '../../parametre/tax-year.ts';
import type { TaxQuarter } from '../../sirket/periods/fiscal-year.ts';
import { formatDateTR } from '../../text/dates.ts';
import type { Mukellef } from '../corporation-kinds.ts';
import { enAz, fark, sifirAlti, topla, toplam } from '../hesap/arithmetic.ts';
import { VergiHesap } from '../hesap/context.ts';
import type { InLira } from '../hesap/inputs.ts';
import type { VergiParametreSeti } from '../hesap/reader.ts';
import { sutunlar, type VergiSonuc } from '../hesap/result.ts';
import { oranHucre, ozetCumlesi, paraHucre, tlMetni } from '../hesap/texts.ts';
import { GECICI_VERGI_KODLARI } from '../parameter-codes.ts';
import { asgariVergi, matrahAdimi, matrahOf } from './bases.ts';
import type { GeciciVergiInput } from './inputs.ts';
import { temelOranOf } from './rates.ts';
import { dilimAdimi, oranDilimleri } from './slices.ts';

type Input = InLira<GeciciVergiInput>;
type Donem = Input['donemler'][number] & { karKaynaklari?: readonly SourceRef[] };

export interface GeciciVergiGirdisi extends Omit<Input, 'donemler' | 'mukellef'> {
  mukellef: Mukellef;
  donemler: readonly Donem[];
  /** The quarters of the company's fiscal year, and their due dates in the tax calendar. */
  ceyrekler: readonly TaxQuarter[];
  takvim?: ReadonlyMap<number, string>;
  /** What the company's records say beside its amounts. */
  notlar?: readonly string[];
}

/** What the quarters before have taken; none when nobody told. */
interface Onceki {
  /**
   * Tax counted before withholding is offset against it, so it can exceed what was paid.
   */
  vergi: Decimal | null;
  /**
   * Only the withholding already used up, not all that was withheld to date.
   */
  kesinti: Decimal | null;
}

const ONCEKI_EKSIK =
  'Önceki dönemlerde hesaplanan geçici vergi ya da mahsup edilen kesinti girilmedi; tutar yoksa 0 yazın.';

/**
 * Periods may come in any order, but each depends on the balance left by the one before. Without
 * periods the last one counts as the first quarter, and the amounts stay null.
 */
export function hesaplaGeciciVergi(girdi: GeciciVergiGirdisi, set: VergiParametreSeti): VergiSonuc {
  const { yil, takvim, ceyrekler } = girdi;
  // The running balance below needs ascending periods; toSorted leaves the caller's array as it
  // was.
  const donemler = girdi.donemler.toSorted((a, b) => a.donem - b.donem);
  const sonDonem = donemler.at(-1)?.donem ?? 1;
  const h = new VergiHesap('geciciVergi', set, lastDayOf(ceyrekler, sonDonem));
  for (const not of girdi.notlar ?? []) h.uyari(not);
  checkQuarters(h, girdi, donemler, sonDonem);
  if (girdi.mukellef === 'kisi')
    h.adim(
      'Gelir vergisi mükellefi gelir vergisi tarifesinin ilk dilim oranıyla öder (GVK mükerrer md. 120); kurumların indirimli oranları ve asgari vergisi uygulanmaz.',
    );

  // One object serves all periods, so what is marked on it in one is still seen in the next.
  const explained = { deger: false };
  const start = openingOf(h, girdi, donemler);
  let onceki = start;
  const rows = donemler.map((donem) => {
    const row = donemVergisi(h, girdi, donem, onceki, explained);
    // Carries on the period's tax before withholding, not what is payable. With a tax of 150, of
    // which withholding covers 40, 110 is payable but 150 is carried; carrying 110 would charge
    // the other 40 again next period.
    onceki = {
      vergi: toplam(onceki.vergi, row.donemVergisi),
      kesinti: toplam(onceki.kesinti, row.kesintiMahsubu),
    };
    return row;
  });
  h.tablo({
    key: 'donemler',
    title: 'Dönemler (yılbaşından bu yana)',
    columns: sutunlar({
      donem: ['Dönem', 'metin'],
      matrah: ['Matrah', 'para'],
      oran: ['Ortalama oran', 'oran'],
      hesaplanan: ['Hesaplanan', 'para'],
      onceki: ['Önceki dönemler', 'para'],
      kesintiMahsubu: ['Kesinti mahsubu', 'para'],
      odenecek: ['Ödenecek', 'para'],
      sonGun: ['Son gün', 'tarih'],
    }),
    rows: rows.map((row) => ({
      donem: `${row.donem}. dönem${row.baglayici ? ' (asgari vergi)' : ''}`,
      matrah: paraHucre(row.matrah),
      oran: oranHucre(row.oran),
      hesaplanan: paraHucre(row.hesaplanan),
      onceki: paraHucre(row.onceki),
      kesintiMahsubu: paraHucre(row.kesintiMahsubu),
      odenecek: paraHucre(row.odenecek),
      sonGun: takvim?.get(row.donem) ?? null,
    })),
  });

  const last = rows.at(-1);
  const [sources, odenecek] = [last?.sources, last?.odenecek ?? null];
  // A zero Decimal is an object and passes as entered; only a missing amount brings the note.
  const eksikNotu = start.vergi && start.kesinti ? undefined : ONCEKI_EKSIK;
  h.para('matrah', 'Geçici vergi matrahı', last?.matrah ?? null, sources, { vurgu: true });
  h.para('hesaplanan', 'Hesaplanan geçici vergi', last?.hesaplanan ?? null, sources, { vurgu: true });
  h.para('oncekiHesaplanan', 'Önceki dönemlerde hesaplanan', last?.onceki ?? null, [], { eksikNotu });
  h.para('kesintiMahsubu', 'Mahsup edilen kesinti', last?.kesintiMahsubu ?? null, sources, { eksikNotu });
  h.para('odenecek', 'Ödenecek geçici vergi', odenecek, sources, { vurgu: true, eksikNotu });
  const sonGun = takvim?.get(sonDonem) ?? null;
  Object.assign(h.bilgiler, { sonDonem, sonGun, asgariKvBaglayici: last?.baglayici ?? false });
  const due = sonGun ? `; son gün ${formatDateTR(sonGun)}` : '';
  return h.bitir(
    ozetCumlesi(
      odenecek,
      'geçici vergi',
      `${yil} yılı ${sonDonem}. dönem ödenecek geçici vergi ${tlMetni(odenecek)}${due}.`,
    ),
  );
}

/** A quarter that a short year doesn't have ends with it. */
const lastDayOf = (ceyrekler: readonly TaxQuarter[], donem: number): string =>
  (ceyrekler.find(({ number }) => number === donem) ?? ceyrekler.at(-1))?.endDate ?? '';

/** A quarter is taxed by the values of its fiscal year, also after the calendar's year has ended. */
const lawDayOfQuarter = (ceyrekler: readonly TaxQuarter[], donem: number): string => {
  const endDate = lastDayOf(ceyrekler, donem);
  // The first quarter gives the start of the fiscal year; without quarters the end date stands in
  // for it.
  return lawDayWithin(ceyrekler[0] ?? { startDate: endDate }, endDate);
};

/**
 * Adds warnings only: the calculation goes on with the periods as entered.
 */
function checkQuarters(
  h: VergiHesap,
  { yil, ceyrekler }: GeciciVergiGirdisi,
  donemler: readonly Donem[],
  sonDonem: number,
): void {
  for (const { donem } of donemler)
    if (!ceyrekler.some(({ number }) => number === donem))
      h.uyari(`Şirketin ${yil} hesap döneminde ${donem}. geçici vergi dönemi yok.`);
  // Periods 1 and 3 lie 2 apart but are only 2 in number, so one between them is missing; 1, 2 and
  // 3 also span 2, but are 3.
  if (sonDonem - (donemler[0]?.donem ?? sonDonem) >= donemler.length)
    h.uyari('Aradaki bir dönem girilmedi; o dönemde hesaplanan vergi son dönemin vergisinden düşülmedi.');
  const { donemSayisi } = GECICI_VERGI_KODLARI;
  const day = lawDayOfQuarter(ceyrekler, sonDonem);
  // The number is read only if the parameter is found for that day; otherwise the check is
  // skipped.
  const count = h.p.bul(donemSayisi, day) && h.p.sayi(donemSayisi, 'Yıldaki geçici vergi dönemi sayısı', day);
  if (count?.value.lessThan(sonDonem))
    h.uyari(
      `Bu yılda ${count.value} geçici vergi dönemi vardır; ${sonDonem}. dönem için beyanname verilmez.`,
    );
}

/**
 * Settles the balance before the first entered period. From the company's first quarter on it is
 * zero whatever was entered; a later start needs the earlier amounts, and null remains where they
 * are unknown.
 */
function openingOf(h: VergiHesap, girdi: GeciciVergiGirdisi, donemler: readonly Donem[]): Onceki {
  const { oncekiHesaplanan, oncekiMahsupEdilenKesinti } = girdi;
  const first = girdi.ceyrekler[0]?.number ?? 1;
  if ((donemler[0]?.donem ?? 0) <= first) {
    if (oncekiHesaplanan?.greaterThan(0) || oncekiMahsupEdilenKesinti?.greaterThan(0))
      h.uyari(`Hesap ${first}. dönemden başladığı için önceki dönem tutarları dikkate alınmadı.`);
    return { vergi: ZERO, kesinti: ZERO };
  }
  // Withholding runs from the start of the year as well: if no entered period has any, none can
  // have been offset earlier, and a blank may be read as zero.
  const nothingWithheld = donemler.every(({ kesinti }) => kesinti.isZero());
  const opening = {
    vergi: oncekiHesaplanan,
    kesinti: oncekiMahsupEdilenKesinti ?? (nothingWithheld ? ZERO : null),
  };
  if (!opening.vergi || !opening.kesinti) h.uyari(ONCEKI_EKSIK);
  return opening;
}

/**
 * Taxes one period on the year to date, then takes off what earlier periods took and, last, the
 * withholding.
 */
function donemVergisi(
  h: VergiHesap,
  girdi: GeciciVergiGirdisi,
  row: Donem,
  onceki: Onceki,
  explained: { deger: boolean },
) {
  const { donem, ticariKar: kar, kkeg, kesinti } = row;
  const [prefix, date] = [`${donem}. dönem: `, lawDayOfQuarter(girdi.ceyrekler, donem)];
  const isPerson = girdi.mukellef === 'kisi';
  const genc =
    isPerson && girdi.gencGirisimci
      ? h.p.sayi(GECICI_VERGI_KODLARI.gencGirisimci, 'Genç girişimci kazanç istisnası', date)
      : undefined;
  // Capped at the profit, so the exemption can't create a loss: of 300, a profit of 200 with 50 of
  // KKEG uses 250, and a loss uses none. Applying it whole in each period doesn't repeat it, as
  // the amounts are cumulative.
  const istisna = genc ? (enAz(genc.value, sifirAlti(kar.plus(kkeg))) ?? ZERO) : ZERO;
  if (genc)
    h.adim(
      `${prefix}Genç girişimci istisnası yılda bir kez uygulanır: ${tlMetni(istisna)} (GVK mükerrer md. 20).`,
    );
  const kazanc = {
    kar,
    kkeg,
    dusulebilir: row.asgaridenDusulebilir.plus(istisna),
    dusulemeyen: row.asgaridenDusulemeyen,
    zarar: row.gecmisYilZarari,
  };
  const matrah = matrahOf(kazanc);
  const temel = isPerson
    ? h.p.sayi(GECICI_VERGI_KODLARI.gelirOrani, 'Gelir geçici vergisi oranı', date)
    : temelOranOf(h, girdi.kurumTuru, date, explained);
  // A corporation's period takes the year's rate, with its reductions (KVK md. 32/2).
  const indirimler = isPerson ? {} : { ...row, kurumTuru: girdi.kurumTuru };
  const dilimler = oranDilimleri(h, matrah, temel, indirimler, date);
  // Stays empty when the slices are unknown, instead of summing to a zero tax.
  const normalVergi = dilimler && topla(dilimler.map(({ vergi }) => vergi));
  h.adim(prefix + matrahAdimi(kazanc));
  for (const dilim of dilimler ?? []) h.adim(prefix + dilimAdimi(dilim));
  const minimum = isPerson
    ? { odenecek: normalVergi, baglayici: false, source: null }
    : asgariVergi(h, {
        kazanc,
        normalVergi,
        alinmayan: dilimler && topla(dilimler.map(({ alinmayan }) => alinmayan)),
        ilkHesapDonemleri: girdi.ilkHesapDonemleri,
        date,
        prefix,
      });
  const { odenecek: hesaplanan, baglayici } = minimum;

  // Tax paid for earlier quarters is not refunded within the year.
  const own = sifirAlti(fark(hesaplanan, onceki.vergi));
  // Withholding covers no more than the period's tax, and the rest waits. With 40 withheld and a
  // tax of 30, 30 is used; if the total is still 40 next period, 10 remains to be offset.
  const kesintiMahsubu = enAz(own, sifirAlti(fark(kesinti, onceki.kesinti)));
  const odenecek = fark(own, kesintiMahsubu);
  h.adim(
    `${prefix}Ödenecek = ${tlMetni(hesaplanan)} − önceki dönemler ${tlMetni(onceki.vergi)} − kesinti ${tlMetni(kesintiMahsubu)} = ${tlMetni(odenecek)} (eksi çıkarsa sıfır).`,
  );
  const profit = row.karKaynaklari ?? [
    h.girdi(`donem${donem}.ticariKar`, `${donem}. dönem ticari kârı`, kar),
  ];
  const rateSources = [temel?.source, ...(dilimler ?? []).flatMap(({ kaynaklar }) => kaynaklar)];
  const sources = [...profit, ...rateSources, minimum.source];
  // Several slices give an average: 60 at 25% and 40 at 20% make 23 on 100, so 23%. A zero base
  // can't be divided by, so the basic rate is shown. The minimum tax doesn't enter into this rate,
  // even where it decides the amount.
  const oran =
    dilimler?.length === 1
      ? dilimler[0]?.oran
      : matrah.isZero()
        ? temel?.value
        : normalVergi?.dividedBy(matrah);
  const taxes = { hesaplanan, onceki: onceki.vergi, donemVergisi: own, kesintiMahsubu, odenecek };
  return { donem, matrah, oran, baglayici, sources, ...taxes };
}
