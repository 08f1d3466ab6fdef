// Between a tool's input and its calculator: kuruş become lira, and what the program knows of the company is added.

import { atOnce, type Steps } from '#shared/data/steps.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { Decimal } from '#shared/money/decimal.ts';
import type { Figure } from '#shared/money/figure.ts';
import { src } from '#shared/money/source-ref.ts';
import { resolveParameter } from '#shared/parametre/versions.ts';
import { MERKEZ_GV_SIRKET_TURLERI } from '#shared/sirket/companies/company-types.ts';
import { isFarm, isManufacturer } from '#shared/sirket/companies/nace.ts';
import { formatTRY } from '#shared/text/display.ts';
import { type AdatMuavini, hesaplaAdat } from '#shared/vergi/adat/adat.ts';
import { hesaplaBinekOto } from '#shared/vergi/binek/binek-oto.ts';
import type { Mukellef } from '#shared/vergi/corporation-kinds.ts';
import { hesaplaDamgaVergisi } from '#shared/vergi/damga/damga.ts';
import { hesaplaAmortisman } from '#shared/vergi/degerleme/amortisman.ts';
import { hesaplaReeskont } from '#shared/vergi/degerleme/reeskont.ts';
import { hesaplaYenidenDegerleme } from '#shared/vergi/degerleme/yeniden-degerleme.ts';
import { hesaplaGelirVergisi } from '#shared/vergi/gelir/gelir.ts';
import { isFaaliyetKazanci } from '#shared/vergi/gelir/input.ts';
import { topla } from '#shared/vergi/hesap/arithmetic.ts';
import { inLira } from '#shared/vergi/hesap/inputs.ts';
import type { EkliSonuc } from '#shared/vergi/hesap/transfer.ts';
import { hesaplaKdvIade } from '#shared/vergi/kdv/iade.ts';
import { hesaplaKdv } from '#shared/vergi/kdv/kdv.ts';
import { hesaplaSerbestMeslekMakbuzu } from '#shared/vergi/kdv/makbuz.ts';
import { hesaplaGeciciVergi } from '#shared/vergi/kurumlar/gecici-vergi.ts';
import { hesaplaKurumlarVergisi } from '#shared/vergi/kurumlar/kurumlar.ts';
import { hesaplaMtv } from '#shared/vergi/mtv/mtv.ts';
import { KV_KODLARI } from '#shared/vergi/parameter-codes.ts';
import type { VergiGirdisi, VergiHesapIstegi } from '#shared/vergi/requests.ts';
import { USABLE_CERTIFICATE_STATUSES } from '#shared/vergi/tesvik/certificates.ts';
import { hesaplaFinansmanGiderKisitlamasi } from '#shared/vergi/uyum/finansman.ts';
import { FGK_FX_LOSS_ACCOUNTS } from '#shared/vergi/uyum/fx-loss.ts';
import { hesaplaTransferFiyat } from '#shared/vergi/uyum/transfer-fiyat.ts';
import { type ChosenLedger, muavinUntil } from '../../belge/yevmiye/ledger-choice.ts';
import type { Db } from '../../db/connection.ts';
import { carriedVouchersInSteps } from '../../db/stores/belge/carried-vouchers.ts';
import { entriesOfYear, missingBeforeYear } from '../../db/stores/belge/standing-balances.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import {
  companyTypeOfYear,
  companyYears,
  isInFirstYears,
  lawDayOfNamedYear,
  namedFiscalYear,
  taxQuartersOfYear,
} from '../../db/stores/sirket/fiscal-years.ts';
import { listIncentiveCertificates } from '../../db/stores/tesvik/yatirim/certificates.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import { analizDegerleri, mizanKaynaklari, mizanSatirlari } from '../girdiler/analysis.ts';
import { declaredTaxes } from '../girdiler/declared.ts';
import { vergiParametreSeti } from '../girdiler/parameters.ts';
import { geciciVergiTakvimi, oncekiKdvDevri, otherRefunds, refundsAskedSince } from '../girdiler/saved.ts';
import { servicesAbroad } from '../girdiler/services-abroad.ts';
import { usedSince, yearlyCarry } from '../girdiler/yearly-refund.ts';
import { incentiveTools, type ToolContext } from './incentive-tools.ts';

/** For whom a tool calculates; a form's year is that of the chosen period, where it bears the same name. */
export interface ToolScope {
  /**
   * Null while no company is chosen. Notes drawn from its records then stay away, and an adat
   * calculation from a ledger is refused.
   */
  companyId: string | null;
  /**
   * Handed on with the year wherever its days, its quarters or the company's type are looked up,
   * so that these agree on one fiscal year.
   */
  periodId: string | null;
}

const NO_MINIMUM_YET =
  'Şirket ilk üç hesap döneminde görünüyor; o zaman asgari kurumlar vergisi ödemez (KVK md. 32/C-5). Öyleyse "İlk üç hesap döneminde" kutusunu işaretleyin.';

/**
 * Runs the tool, then adds the notes that concern more than one tool. The result is copied rather
 * than changed, and its own warnings stay in front.
 */
export function runTool(ctx: ToolContext, scope: ToolScope, istek: VergiHesapIstegi): EkliSonuc {
  const found = toolResult(ctx, scope, istek);
  const sonuc = { ...found, uyarilar: [...found.uyarilar, ...geciciVergiNotu(ctx.db, scope, istek)] };
  const { companyId, periodId } = scope;
  // The hint about the first three years makes sense only where the minimum tax decided the
  // result, and it needs a company and a year to look up.
  if (!companyId || !('yil' in istek.girdi) || sonuc.bilgiler.asgariKvBaglayici !== true) return sonuc;
  const { endDate } = namedFiscalYear(ctx.db, companyId, istek.girdi.yil, periodId);
  // Asked as of the last day of the year calculated, not as of today, so a calculation for an
  // earlier year is judged by the company's age back then.
  return isInFirstYears(ctx.db, companyId, endDate)
    ? { ...sonuc, uyarilar: [...sonuc.uyarilar, NO_MINIMUM_YET] }
    : sonuc;
}

/**
 * Hands each tool's input to its calculator. The switch has no default on purpose of the type
 * check: under strict null checks, a tool without a case leaves a path without a result and
 * doesn't compile.
 */
function toolResult(ctx: ToolContext, scope: ToolScope, { arac, girdi }: VergiHesapIstegi): EkliSonuc {
  const { companyId } = scope;
  // This and the next two are functions, so the database is read only in the cases that need the
  // value; several tools load their own parameters instead.
  const set = () => vergiParametreSeti(ctx.db, arac);
  // Gives the day whose law applies to the named year, for this company and the chosen period.
  const degerGunu = ({ yil }: { yil: number }) => lawDayOfNamedYear(ctx.db, companyId, yil, scope.periodId);
  const yillar = () => companyYears(ctx.db, companyId, scope.periodId);
  switch (arac) {
    case 'kurumlar':
      return kurumlar(ctx, girdi, scope, degerGunu(girdi));
    case 'gelir': {
      const sonuc = hesaplaGelirVergisi(inLira(girdi), set());
      // One item of business earnings is enough to treat the person as an owner. Wages or rents
      // alone bring no note about the company's certificate.
      const isOwner = girdi.kalemler.some(({ tur }) => isFaaliyetKazanci(tur));
      const notlar = isOwner ? indirimliOranNotu(ctx.db, companyId, 'kisi') : [];
      return { ...sonuc, uyarilar: [...sonuc.uyarilar, ...notlar] };
    }
    case 'kdv':
      return kdv(ctx, girdi, companyId);
    case 'damga':
      return hesaplaDamgaVergisi(inLira(girdi), set());
    // tasitDegeri goes to the calculator as text, while the other amounts stay as inLira returns
    // them.
    case 'mtv': {
      const tasit = inLira(girdi);
      return hesaplaMtv({ ...tasit, tasitDegeri: tasit.tasitDegeri.toString() }, set());
    }
    case 'yenidenDegerleme':
      return hesaplaYenidenDegerleme({ ...inLira(girdi), degerGunu: degerGunu(girdi) }, set());
    case 'finansman':
      return finansman(ctx, girdi, companyId, degerGunu(girdi));
    // The two journal accounts are lifted out of the flat form and passed together as yevmiye;
    // what remains describes the cars.
    case 'binekOto': {
      const { giderHesabi, kkegIzleme, ...cars } = inLira(girdi);
      return hesaplaBinekOto({ ...cars, yillar: yillar(), yevmiye: { giderHesabi, kkegIzleme } }, set());
    }
    case 'tesvik':
      return incentiveTools.get().tesvik(ctx, girdi, companyId);
    case 'makbuz':
      return hesaplaSerbestMeslekMakbuzu(inLira(girdi), set());
    // The ledger is null when the days and amounts don't come from one; the calculator then has
    // the rest of the input to work with.
    case 'adat':
      return hesaplaAdat(
        {
          ...inLira(girdi),
          muavin: muavinOf(ctx.db, girdi, companyId),
          yillar: yillar(),
        },
        set(),
      );
    case 'geciciVergi':
      return geciciVergi(ctx, girdi, scope);
    case 'kdvIade':
      return kdvIade(ctx, girdi, companyId);
    case 'amortisman':
      return hesaplaAmortisman(inLira(girdi), set(), yillar());
    case 'reeskont':
      return reeskont(ctx, girdi, companyId);
    case 'transferFiyat':
      return hesaplaTransferFiyat({ ...inLira(girdi), degerGunu: degerGunu(girdi) }, set());
    // The corporation tax part is nested under girdi.kurumlar, while the year stands beside it.
    // The profit is renamed to ticariKar because the notes below read it by that name.
    case 'indirimliKv': {
      const sonuc = incentiveTools.get().indirimliKv(ctx, scope, girdi);
      const { ticariBilancoKariMinor: ticariKar } = girdi.kurumlar;
      // The same notes as for 'kurumlar', except the one about certificates, which is meant for
      // tools that don't apply the reduced rate. The exemptions listed in asgariKalemleri count
      // here as well: one positive amount among them silences the export note.
      const notlar = [
        ...(indirimliKazancVar(girdi.kurumlar) ? istisnaliKazancNotu(ctx.db, scope, girdi.yil) : []),
        ...uretimKazanciNotu(ctx.db, scope, girdi.yil, [{ ...girdi.kurumlar, ticariKar }]),
        ...ihracatKazanciNotu(ctx.db, scope, girdi, {
          ...girdi.kurumlar,
          ticariKar,
          istisnalar: [
            girdi.kurumlar.asgaridenDusulebilirIstisnalarMinor,
            girdi.kurumlar.asgaridenDusulemeyenIstisnalarMinor,
            ...girdi.kurumlar.asgariKalemleri.map(({ tutarMinor }) => tutarMinor),
          ],
        }),
      ];
      return { ...sonuc, uyarilar: [...sonuc.uyarilar, ...notlar] };
    }
  }
}

type Reads = { db: Db };

/**
 * The figures of the analysis run that the form names as its source. Without a company or a run it
 * is null, and then no amount cites a source.
 */
const runValues = (
  { db }: Reads,
  { kaynakRunId }: { kaynakRunId: string | null },
  companyId: string | null,
) => (companyId && kaynakRunId ? analizDegerleri(db, companyId, kaynakRunId) : null);

/** An amount cites the suggestion's sources only while it is the suggested one, to the kuruş. */
const suggestedSources = (suggestion: Figure | null | undefined, entered: Decimal) =>
  suggestion?.value?.equals(entered) && suggestion.sources.length ? suggestion.sources : undefined;

/** These tools know no reduced rate: whoever has a certificate would pay too much by them. */
function indirimliOranNotu(db: Db, companyId: string | null, mukellef: Mukellef): string[] {
  // Only certificates in a usable status count; one in another status brings no note.
  const usable = companyId && {
    companyIds: [companyId],
    statuses: USABLE_CERTIFICATE_STATUSES,
  };
  // The taxpayer's kind changes the advice, not the condition: a person is told that the tax is
  // lower, a corporation is sent to the tool that applies the reduced rate.
  return usable && listIncentiveCertificates(db, usable).length
    ? [
        `Şirketin yatırım teşvik belgesi var; bu hesap indirimli oranı uygulamaz. Belgede kullanılacak katkı kaldıysa ${
          mukellef === 'kisi'
            ? 'vergi daha düşüktür: indirimli oran işletme sahibinin gelir vergisine de uygulanır (KVK md. 32/A-9).'
            : 'dönemin vergisini İndirimli Kurumlar Vergisi hesabıyla bulun (KVK md. 32/A).'
        }`,
      ]
    : [];
}

/** A lower rate has nothing to lower where an exemption takes the same earnings, as those of exported software. */
function istisnaliKazancNotu(db: Db, { companyId, periodId }: ToolScope, yil: number): string[] {
  if (!companyId) return [];
  const { hizmetIhracatiIndirimi, patentIstisnasi, teknokentIstisnasi } = incentiveTools.get();
  const asked = { companyId, periodId };
  // The technopark exemption is worked out up to the last day of the fiscal year that the form
  // means.
  const { endDate: until } = namedFiscalYear(db, companyId, yil, periodId);
  // Each source is asked only if the one before found nothing, since one is enough for the note.
  // atOnce runs the stepped calculation through without pauses, because a tool can't pause.
  return atOnce(teknokentIstisnasi(db, asked, yil, { until })) ||
    patentIstisnasi(db, asked, yil) ||
    hizmetIhracatiIndirimi(db, companyId, yil)
    ? [
        'Teknokentte ya da patentle istisna edilen ve hizmet ihracında indirilen kazanca indirimli oran uygulanmaz: ihracat ve üretim kazancına yalnız vergilenen kısmı yazın (KVK md. 32/7-8).',
      ]
    : [];
}

/** Manufacturers, and farms once production has a rate of its own, pay less on it, which no trial balance tells apart. */
function uretimKazanciNotu(
  db: Db,
  { companyId, periodId }: ToolScope,
  yil: number,
  kazanclar: readonly (OzelKazanclar & { ticariKar: number })[],
): string[] {
  // True as soon as one period has a profit but neither export nor production earnings. With 100
  // profit and 40 production in one quarter, and 200 profit and nothing special in the next, the
  // second quarter sets it. Losses don't count.
  const isForgotten = kazanclar.some((kazanc) => kazanc.ticariKar > 0 && !indirimliKazancVar(kazanc));
  // The company is read only when something seems forgotten; otherwise no activity code is passed
  // on to the two checks below.
  const naceCode = isForgotten && companyId ? getCompany(db, companyId)?.naceCode : null;
  // Farms are dealt with completely in this branch, so a farm never gets the text about the
  // industrial registry.
  if (isFarm(naceCode)) {
    const lawDay = lawDayOfNamedYear(db, companyId, yil, periodId);
    // For farms the note depends on the production rate having a value on the law day of that
    // year. In years before it there was nothing lower to point to.
    return resolveParameter(legalParameterSet(db).set, KV_KODLARI.uretimOrani, lawDay)
      ? [
          'Şirketin faaliyet kodu zirai üretim, ama üretim kazancı yazılmadı; kazancın tamamı genel oranla vergilendi. Zirai üretimden elde edilen kazancı yazın: oranı daha düşüktür (KVK md. 32/8).',
        ]
      : [];
  }
  return isManufacturer(naceCode)
    ? [
        'Şirketin faaliyet kodu imalat, ama üretim kazancı yazılmadı; kazancın tamamı genel oranla vergilendi. Sanayi sicil belgeniz varsa üretimden elde edilen kazancı yazın: oranı daha düşüktür (KVK md. 32/8).',
      ]
    : [];
}

/** What was paid within the year lowers what is left to pay, also where nobody typed it. */
function geciciVergiNotu(
  db: Db,
  { companyId, periodId }: ToolScope,
  { arac, girdi }: VergiHesapIstegi,
): string[] {
  // Only these three tools have a field for provisional tax already paid, and without a company
  // there are no declarations to compare with.
  if (!companyId || (arac !== 'kurumlar' && arac !== 'indirimliKv' && arac !== 'gelir')) return [];
  // Nobody pays it on wages or rents, and what a company has paid lowers no partner's tax.
  if (
    arac === 'gelir' &&
    (mukellefOf(db, { companyId, periodId }, girdi.yil) !== 'kisi' ||
      !girdi.kalemler.some(({ tur }) => isFaaliyetKazanci(tur)))
  )
    return [];
  // The reduced-rate tool keeps the field inside its nested corporation tax part, the other two at
  // the top.
  const { odenenGeciciVergiMinor } = 'kurumlar' in girdi ? girdi.kurumlar : girdi;
  // Zero counts as not filled in, so someone who typed 0 is reminded too if the declarations show
  // a payment.
  if (odenenGeciciVergiMinor) return [];
  // A period such as '2024-Q3' gives 3. An input without a period, or with one that names no
  // quarter, gives NaN.
  const quarter = 'donem' in girdi ? Number(girdi.donem.split('-Q')[1]) : Number.NaN;
  // For quarter 3 this keeps quarters 1 and 2. The negated comparison is deliberate: against NaN
  // every comparison is false, so a whole year keeps all its quarters, whereas `number < quarter`
  // would drop them all.
  const before = taxQuartersOfYear(db, companyId, girdi.yil, periodId).filter(
    ({ number }) => !(number >= quarter),
  );
  // In a first quarter nothing precedes it, so the declarations aren't read at all.
  const paid = before.length ? atOnce(declaredTaxes.get().gecici(db, companyId, before))?.value : null;
  return paid?.greaterThan(0)
    ? [
        `Ödenen geçici vergi yazılmadı; ${girdi.yil} yılının beyannamelerine göre ${formatTRY(paid)}. Yazarsanız ödenecek tutar o kadar azalır.`,
      ]
    : [];
}

/**
 * The account that the note below calls sales abroad, as a list because mizanSatirlari takes
 * several.
 */
const EXPORTS = ['601'];

/** Whoever sells abroad pays less on what that earns, of which a trial balance only tells that there were such sales. */
function ihracatKazanciNotu(
  db: Db,
  scope: ToolScope,
  { yil, kaynakRunId: runId = null }: { yil: number; kaynakRunId?: string | null },
  kazanc: (OzelKazanclar & { ticariKar: number; istisnalar: readonly number[] }) | undefined,
): string[] {
  // Nothing to remind of without a company, without a profit, or once export earnings have been
  // typed.
  const { companyId, periodId } = scope;
  if (!companyId || !kazanc || kazanc.ticariKar <= 0 || kazanc.ihracatKazanciMinor) return [];
  // Exported services and a free zone's goods may be exempt altogether.
  if (kazanc.istisnalar.some((minor) => minor > 0)) return [];
  // What a maker sells abroad has the rate of production once that has one of its own.
  const lawDay = lawDayOfNamedYear(db, companyId, yil, periodId);
  // Looked up for the law day of the calculated year, so the same company can get the note for one
  // year and not for another.
  const hasOwnRate = resolveParameter(legalParameterSet(db).set, KV_KODLARI.uretimOrani, lawDay);
  if (hasOwnRate && (kazanc.uretimKazanciMinor || isManufacturer(getCompany(db, companyId)?.naceCode)))
    return [];
  // Reads the run that the form names; where it names none, runId is null and the chosen period is
  // left to decide.
  const books = mizanSatirlari(db, companyId, EXPORTS, { runId, periodId });
  const { startDate, endDate } = namedFiscalYear(db, companyId, yil, periodId);
  // The trial balance must lie wholly within the fiscal year, or sales of another year would speak
  // for this one. An entry on the credit side or a negative net amount counts as a sale. The
  // question about exemptions comes last, so it is asked only if everything else already points to
  // the note; servicesAbroad may replace the general text with its own.
  return books &&
    books.run.periodStart >= startDate &&
    books.run.periodEnd <= endDate &&
    books.satirlar.some(({ alacak, net }) => alacak.gt(0) || net.lt(0)) &&
    !istisnaliKazancNotu(db, scope, yil).length
    ? [
        servicesAbroad(db, companyId, books.run, books.satirlar) ??
          'Mizanda yurt dışı satış (601) var, ama ihracat kazancı yazılmadı. İhracattan elde edilen kazancı ayrıca yazın: oranı daha düşüktür (KVK md. 32/7).',
      ]
    : [];
}

/**
 * The two kinds of earnings with a rate of their own, in kuruş. Inputs of several tools fit this
 * shape, which lets them share the notes.
 */
interface OzelKazanclar {
  ihracatKazanciMinor: number;
  uretimKazanciMinor: number;
}
/**
 * One of the two is enough: 0 and 500 give true, 0 and 0 give false.
 */
const indirimliKazancVar = ({ ihracatKazanciMinor, uretimKazanciMinor }: OzelKazanclar): boolean =>
  ihracatKazanciMinor + uretimKazanciMinor > 0;

/**
 * The calculation works on the lira amounts in input, while the notes test the kuruş amounts in
 * girdi, where only zero and the sign matter.
 */
function kurumlar(ctx: Reads, girdi: VergiGirdisi<'kurumlar'>, scope: ToolScope, degerGunu: string) {
  const { companyId } = scope;
  const input = inLira(girdi);
  // The profit cites the analysis only while it equals the suggested figure; after an edit by hand
  // it stands without sources.
  const sources = suggestedSources(
    runValues(ctx, girdi, companyId)?.ticariBilancoKari,
    input.ticariBilancoKari,
  );
  // The certificate note is left out once an amount of tax not collected under either incentive
  // has been entered, since the form then already takes an incentive into account.
  return hesaplaKurumlarVergisi(
    {
      ...input,
      degerGunu,
      oneriKaynaklari: sources && { ticariBilancoKari: sources },
      notlar: [
        ...(girdi.eskiTesvikIndirimliKvAlinmayanVergiMinor || girdi.yeniTesvikAlinmayanVergiMinor
          ? []
          : indirimliOranNotu(ctx.db, companyId, 'kurum')),
        ...(indirimliKazancVar(girdi) ? istisnaliKazancNotu(ctx.db, scope, girdi.yil) : []),
        ...uretimKazanciNotu(ctx.db, scope, girdi.yil, [
          { ...girdi, ticariKar: girdi.ticariBilancoKariMinor },
        ]),
        ...ihracatKazanciNotu(ctx.db, scope, girdi, {
          ...girdi,
          ticariKar: girdi.ticariBilancoKariMinor,
          istisnalar: [girdi.asgaridenDusulebilirIstisnalarMinor, girdi.asgaridenDusulemeyenIstisnalarMinor],
        }),
      ],
    },
    vergiParametreSeti(ctx.db, 'kurumlar'),
  );
}

/**
 * Goes by the company's type in the year asked for, as that may differ from its type today.
 * Without a company or a known type the answer is 'kurum'.
 */
function mukellefOf(db: Db, { companyId, periodId }: ToolScope, yil: number): Mukellef {
  const type = companyId && companyTypeOfYear(db, companyId, yil, periodId);
  return type && MERKEZ_GV_SIRKET_TURLERI.includes(type) ? 'kisi' : 'kurum';
}

function geciciVergi(ctx: Reads, girdi: VergiGirdisi<'geciciVergi'>, scope: ToolScope) {
  const { companyId, periodId } = scope;
  const input = inLira(girdi);
  const profit = runValues(ctx, girdi, companyId)?.ticariBilancoKari;
  // Each quarter's profit is compared with the suggested one by itself, so only a quarter that
  // matches it exactly cites the analysis.
  const donemler = input.donemler.map((donem) => ({
    ...donem,
    karKaynaklari: suggestedSources(profit, donem.ticariKar),
  }));
  const ceyrekler = taxQuartersOfYear(ctx.db, companyId, girdi.yil, periodId);
  // A kind chosen in the form wins; the company's type is asked only where the form leaves it
  // open.
  const mukellef = input.mukellef ?? mukellefOf(ctx.db, { companyId, periodId }, girdi.yil);
  // Sorted by quarter, in a copy, because the last element must be the latest quarter for the
  // export note, in whatever order the form sent them.
  const kazanclar = girdi.donemler
    .toSorted((a, b) => a.donem - b.donem)
    .map((donem) => ({
      ...donem,
      ticariKar: donem.ticariKarMinor,
      istisnalar: [donem.asgaridenDusulebilirMinor, donem.asgaridenDusulemeyenMinor],
    }));
  // The notes on lower rates for production and exports are about corporation tax, so they go to a
  // 'kurum' alone. Production looks at every quarter, exports only at the latest; with no quarters
  // at(-1) is undefined, which ihracatKazanciNotu accepts.
  return hesaplaGeciciVergi(
    {
      ...input,
      mukellef,
      donemler,
      ceyrekler,
      takvim: geciciVergiTakvimi(ctx.db, ceyrekler),
      notlar: [
        ...indirimliOranNotu(ctx.db, companyId, mukellef),
        ...(girdi.donemler.some(indirimliKazancVar) ? istisnaliKazancNotu(ctx.db, scope, girdi.yil) : []),
        ...(mukellef === 'kurum'
          ? [
              ...uretimKazanciNotu(ctx.db, scope, girdi.yil, kazanclar),
              ...ihracatKazanciNotu(ctx.db, scope, girdi, kazanclar.at(-1)),
            ]
          : []),
      ],
    },
    vergiParametreSeti(ctx.db, 'geciciVergi'),
  );
}

function finansman(
  ctx: Reads,
  girdi: VergiGirdisi<'finansman'>,
  companyId: string | null,
  degerGunu: string,
) {
  const input = inLira(girdi);
  const values = runValues(ctx, girdi, companyId);
  // Each of the three amounts keeps or loses its sources on its own. An amount that was changed
  // gets an empty list, so the calculator receives a list in each place.
  const oneriKaynaklari = {
    yabanciKaynak: suggestedSources(values?.toplamYabanciKaynak, input.toplamYabanciKaynak) ?? [],
    ozKaynak: suggestedSources(values?.ozKaynak, input.ozKaynak) ?? [],
    finansmanGideri: suggestedSources(values?.finansmanGideri, input.finansmanGideri) ?? [],
  };
  // Exchange losses come from the very run the other figures were suggested from, not from
  // whichever trial balance fits the period.
  const losses =
    companyId && girdi.kaynakRunId
      ? mizanSatirlari(ctx.db, companyId, FGK_FX_LOSS_ACCOUNTS, { runId: girdi.kaynakRunId })
      : null;
  // Adds up the net amounts of the loss accounts: 100 and 50 give 150. Without a trial balance the
  // sum is taken over an empty list.
  const kambiyoZarari = topla(losses?.satirlar.map(({ net }) => net) ?? []);
  return hesaplaFinansmanGiderKisitlamasi(
    { ...input, degerGunu, oneriKaynaklari, kambiyoZarari },
    vergiParametreSeti(ctx.db, 'finansman'),
  );
}

function kdv({ db }: Reads, girdi: VergiGirdisi<'kdv'>, companyId: string | null) {
  const [input, set] = [inLira(girdi), vergiParametreSeti(db, 'kdv')];
  // The VAT carried forward is looked up only for a period calculation whose field was left empty.
  // An amount that has become a Decimal is an object and therefore truthy even at zero, so a typed
  // 0 is respected.
  const before =
    input.mod === 'donem' &&
    !input.oncekiDonemDevreden &&
    companyId &&
    oncekiKdvDevri(db, companyId, input.donem);
  if (!before) return hesaplaKdv(input, set);
  // What is to be said about the carried amount goes under one of two names: as a note if the
  // refund has been deducted from it, otherwise as a defect. The computed key makes sure that just
  // one of them is set.
  return hesaplaKdv(
    {
      ...input,
      oncekiDonemDevreden: before.devreden,
      oncekiDevredenKaynagi: before.source,
      [before.iadesiDusuldu ? 'oncekiDevredenNotu' : 'oncekiDevredenKusuru']: before.kusur,
    },
    set,
  );
}

export function kdvIade({ db }: Reads, girdi: VergiGirdisi<'kdvIade'>, companyId: string | null) {
  const input = inLira(girdi);
  // yearlyCarry is spread after the form, so its fields win over those of the same name. It works
  // on lira amounts, while the three lookups after it take the input in kuruş.
  return hesaplaKdvIade(
    {
      ...input,
      ...yearlyCarry(db, companyId, input),
      digerIadeler: otherRefunds(db, companyId, girdi),
      sonradanGiden: usedSince(db, companyId, girdi),
      istenenler: refundsAskedSince(db, companyId, girdi),
    },
    vergiParametreSeti(db, 'kdvIade'),
  );
}

function reeskont(ctx: Reads, girdi: VergiGirdisi<'reeskont'>, companyId: string | null) {
  // Returns a function that is asked once per note, by its account and its nominal amount in
  // kuruş, before the conversion to lira.
  const sourcesOf = mizanKaynaklari(ctx, companyId, girdi.kaynakRunId);
  const satirlar = girdi.satirlar.map((senet) => ({
    ...inLira(senet),
    kaynaklar: sourcesOf(senet.hesap, senet.nominalMinor),
  }));
  // Only the rows have been converted; the remaining fields go on as they came, and the converted
  // rows replace those of the form.
  return hesaplaReeskont({ ...girdi, satirlar }, vergiParametreSeti(ctx.db, 'reeskont'));
}

/**
 * Gathers what the calculator needs from the ledger: the year's entries, what is missing before
 * the year, and how far the upload reaches.
 */
function muavinOf(db: Db, girdi: VergiGirdisi<'adat'>, companyId: string | null): AdatMuavini | null {
  // Runs the same choice as beforeTool, this time without pauses. A ledger that can't be used
  // therefore ends in an error here, not in null.
  const chosen = atOnce(chosenLedger(db, girdi, companyId));
  // chosenLedger has already dealt with the last two cases, by null or by an error; repeating them
  // tells the type checker that both values exist below.
  if (!chosen || !girdi.muavin || !companyId) return null;
  const { detail, kapsam } = chosen;
  const { yil: year, hesapGrubu: accountPrefix, periodId } = girdi.muavin;
  // The first and last day of the company's fiscal year, which needn't be those of the calendar
  // year.
  const days = namedFiscalYear(db, companyId, year, periodId);
  const { batch, fileName } = detail;
  const asked = { companyId, accountPrefix, days };
  return {
    entries: atOnce(entriesOfYear(db, chosen, asked)),
    year,
    days,
    accountPrefix,
    missingBefore: atOnce(missingBeforeYear(db, chosen, asked)),
    coverageEnd: kapsam?.to ?? null,
    batchSource: src('kayit', batch.id, `Muavin yüklemesi: ${fileName}`, { table: 'ledger_batches' }),
  };
}

/**
 * The ledger part of the input without its null, for functions that are called once a ledger is
 * known to be named.
 */
type LedgerOfInput = NonNullable<VergiGirdisi<'adat'>['muavin']>;

/**
 * Chooses the ledger as of the last day of the named fiscal year. Both callers go through here, so
 * the calculation and ledgerState ask with the same account, day and currency.
 */
const ledgerUntilYearEnd = (db: Db, companyId: string, muavin: LedgerOfInput) =>
  muavinUntil(db, {
    companyId,
    batchId: muavin.batchId,
    accountPrefix: muavin.hesapGrubu,
    asOf: namedFiscalYear(db, companyId, muavin.yil, muavin.periodId).endDate,
    currency: 'TRY',
  });

/** Changes with the ledger lines that stand for an input's account by now, whichever upload it names. */
export function* ledgerState(db: Db, companyId: string, muavin: LedgerOfInput): Steps<string | null> {
  // The batch named by the input is overridden with null, so the answer follows the ledger that
  // stands now and changes when a newer upload takes its place.
  const choice = yield* ledgerUntilYearEnd(db, companyId, { ...muavin, batchId: null });
  // Null covers both a ledger that isn't there and one in a foreign currency, as neither can carry
  // the calculation.
  return choice.durum === 'var' && choice.muavin.currency === 'TRY' ? choice.muavin.basis : null;
}

function* chosenLedger(
  db: Db,
  { kaynak, muavin }: VergiGirdisi<'adat'>,
  companyId: string | null,
): Steps<ChosenLedger | null> {
  // Null means that the amounts don't come from a ledger, which is no error. Whatever goes wrong
  // after this point is thrown, with a message for the user.
  if (kaynak !== 'muavin' || !muavin) return null;
  // Attached to the company field, so this has to come before the lookup, which needs the
  // company's id.
  if (!companyId) throw fieldError('companyId', 'Muavinden adat için üst çubuktan bir şirket seçin.');
  const choice = yield* ledgerUntilYearEnd(db, companyId, muavin);
  // The lookup gives its own reason for a missing ledger, and that reason becomes the message.
  if (choice.durum === 'eksik') throw new ZvError('DOGRULAMA', choice.neden);
  const { currency } = choice.muavin;
  // The lira was already asked for, but the currency of the ledger found is checked as well,
  // because interest worked out on foreign amounts would look like a lira figure.
  if (currency !== 'TRY')
    throw fieldError(
      'muavin',
      `Bu muavin ${currency} cinsindendir; emsal faiz Türk lirası üzerinden hesaplanır. TL muavin seçin.`,
    );
  return choice.muavin;
}

/** What takes long is found out before the tool runs, which can't pause. */
export function* beforeTool(
  { db }: Reads,
  companyId: string | null,
  { arac, girdi }: VergiHesapIstegi,
): Steps<void> {
  // For other tools this is false and nothing is read. For adat an unusable ledger is reported
  // already here, before the tool starts.
  const chosen = arac === 'adat' && (yield* chosenLedger(db, girdi, companyId));
  // Goes through the carried vouchers of the chosen ledger step by step, so the long part of the
  // work is done where pauses are still possible.
  if (chosen) yield* carriedVouchersInSteps(db, chosen.ledger);
}
