/*
 * Gathers what can prefill a tax form: amounts with a label and a figure, certificates, ledgers or
 * quarters, and a sentence of reason where nothing can be offered. A form enters through
 * `suggestInputs`, a saved calculation calls `suggestionsOf` directly; the latter first settles
 * which period's books to read and then branches on `arac`. In the larger branches the trial
 * balance or the single-entry book gives the profit, and reliefs, taxes already declared and past
 * losses are laid beside it as candidates. Candidates without a figure are dropped on the way to
 * the answer. The readers are generators, so their callers must delegate with `yield*` to get the
 * result.
 */
import { isDividendOwed, lenderOf } from '#shared/analiz/accounts/current-accounts.ts';
import { withoutFinishedWork } from '#shared/analiz/long-term-work.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import type { VergiOnerileri, vergiHesapOneriler } from '#shared/contracts/vergi/vergi-hesap.ts';
import type { Steps } from '#shared/data/steps.ts';
import { compareKeys } from '#shared/dates/compare-keys.ts';
import { monthOf } from '#shared/dates/months.ts';
import { combineSum } from '#shared/money/combine.ts';
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import { estimated, type Figure, figure, partial } from '#shared/money/figure.ts';
import { decimalToMinor, fromMinor, sumMinor } from '#shared/money/minor.ts';
import { settledFigure } from '#shared/money/settled.ts';
import { src } from '#shared/money/source-ref.ts';
import { isCompanyAbroad, isTaxedAbroad, TAXED_ABROAD } from '#shared/sirket/companies/abroad.ts';
import { isAssociationsBusiness } from '#shared/sirket/companies/association-business.ts';
import {
  bookTypeOn,
  corporateTaxExemption,
  isFarmer,
  paysIncomeTax,
  provisionalTaxExemption,
  WITHOUT_PARTNERS,
} from '#shared/sirket/companies/company-types.ts';
import type { TaxQuarter } from '#shared/sirket/periods/fiscal-year.ts';
import { monthNames } from '#shared/sirket/periods/quarter-names.ts';
import { formatDateTR, formatMonth } from '#shared/text/dates.ts';
import { formatInteger, formatMoneyMinor, formatTRY, readDecimal } from '#shared/text/display.ts';
import { compareText } from '#shared/text/folding.ts';
import { DIVIDEND_ACCOUNTS } from '#shared/vergi/dividends.ts';
import { KAZANC_INDIRIMLERI } from '#shared/vergi/gelir/input.ts';
import { topla } from '#shared/vergi/hesap/arithmetic.ts';
import { kalemOf } from '#shared/vergi/hesap/result.ts';
import { researchGrantsInProfit } from '#shared/vergi/research-grants.ts';
import { USABLE_CERTIFICATE_STATUSES } from '#shared/vergi/tesvik/certificates.ts';
import { PREPAID_TAX_ACCOUNT } from '#shared/vergi/withheld-tax.ts';
import { fromFigureDto, toCappedFigureDto, toFigureDto } from '#shared/wire/figure-dto.ts';
import { lateDocumentsNote } from '../../analiz/defter/late-documents.ts';
import { lateFees } from '../../analiz/defter/year.ts';
import { muavinSecenekleri } from '../../belge/yevmiye/ledger-choice.ts';
import type { Db } from '../../db/connection.ts';
import { completedRunRef, latestRunRef } from '../../db/stores/analiz/analysis-runs.ts';
import { bookedPeriod, heldPeriod } from '../../db/stores/analiz/held-period.ts';
import { guncelMizan } from '../../db/stores/analiz/trial-balances.ts';
import { withheldByVouchers } from '../../db/stores/belge/withheld-tax.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { companyYears, namedFiscalYear, taxQuartersOfYear } from '../../db/stores/sirket/fiscal-years.ts';
import { type FiscalPeriodRow, getFiscalPeriod, listFiscalPeriods } from '../../db/stores/sirket/periods.ts';
import { listIncentiveCertificates } from '../../db/stores/tesvik/yatirim/certificates.ts';
import { sisterAccounts } from '../../db/stores/uyum/related-parties.ts';
import { latestMonthlyVat } from '../../db/stores/vergi/tax-calculations.ts';
import {
  companyIdsEvenArchived,
  companyIdsInReach,
  type HandlerContext,
  todayOf,
} from '../../router/context.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { incentiveTools } from '../araclar/incentive-tools.ts';
import {
  analizDegerleri,
  calistirmaNedeni,
  closedProfitInSteps,
  finishedWorkInSteps,
  incomeOfYear,
  linesUnder,
  liraNotes,
  lossWithoutIncome,
  type MizanSatiri,
  type MizanSatirlari,
  mizanSatirlariInSteps,
  notDeductibleIn,
  RESULT_AND_MEMO,
  VERGI_ONERI_HESAPLARI,
} from './analysis.ts';
import {
  bookOf,
  bookOfYear,
  defterCeyregi,
  defterKazanci,
  NO_RETURN,
  PARTNERSHIPS,
  periodWithYearsEnd,
  typeInYear,
} from './book-earnings.ts';
import { declaredTaxes } from './declared.ts';
import { exchangeOfLoans, financingCosts, interestBesideRestriction } from './finance-restriction.ts';
import { lossesBefore, lossesUntold } from './past-losses.ts';
import { prepaidBeside } from './prepaid.ts';
import { quarterBooks } from './quarter-books.ts';
import { restrictedIn } from './restricted.ts';
import { geciciVergiSatirlari, oncekiKdvDevri, savedVat } from './saved.ts';
import { withheldOnBalances } from './withheld.ts';
import { withheldOfFinishedWorks, withoutCostsOfWorks } from './works.ts';

/**
 * `today` dates the reliefs of a whole year, while `formDay` is handed on to the readers of a
 * single-entry book. `suggestInputs` gives both the same day.
 */
interface Reader extends Pick<HandlerContext, 'db' | 'scope'> {
  today: string;
  /** The day of a form that is being filled in; a saved calculation has its quarters. */
  formDay?: string;
}
/** A saved calculation of one or more quarters asks for these, a form for that of its analysis. */
export type Asked = Omit<InputOf<typeof vergiHesapOneriler>, 'ceyrek'> & {
  /**
   * With several quarters the highest one decides whose earnings are offered and the lowest one
   * where the earlier returns end: [2, 3] takes the profit up to the end of quarter 3 and the
   * taxes declared before quarter 2. For `indirimliKv` the mere presence of the list turns the
   * year's form into a quarter's.
   */
  ceyrekler?: readonly number[] | undefined;
};
/**
 * A branch sets the fields it knows about and leaves out the rest; `suggestInputs` lays them over
 * `NOTHING` to get a complete answer.
 */
type Found = Partial<VergiOnerileri>;
/**
 * The key names the form's field. Several candidates may share one key: they are alternatives for
 * that field, of which a later one often includes the amounts of those before it, so they must not
 * be added up.
 */
type Candidate = readonly [key: string, label: string, figure: Figure | null];

/**
 * The wording is also a search key: `isGoneWithClosing` recognises a suggestion by how its label
 * begins. A year or any other word may follow it, as in `${DONEM_KARI} · 2024`, but nothing may be
 * put in front.
 */
export const DONEM_KARI = 'Vergi öncesi dönem kârı';
const FINANSMAN_GIDERI = 'Finansman gideri';
/**
 * Looked for anywhere in a label, because the account codes stand before it and a period or the
 * addition of `withZoneLoss` may come after it.
 */
const KKEG_ADAYI = 'hesabı (KKEG adayı)';

/** What closing the year takes out of the trial balance, though nobody has changed it. */
export const isGoneWithClosing = (label: string): boolean =>
  label.includes(KKEG_ADAYI) ||
  [DONEM_KARI, FINANSMAN_GIDERI, ISTIRAK_KAZANCLARI, YURT_DISI_ISTIRAKLER].some((beginning) =>
    label.startsWith(beginning),
  );
const ARGE_INDIRIMI = 'Ar-Ge ve tasarım indirimi (kesinleşmiş)';
/**
 * `isGoneWithClosing` above tests labels for this beginning too. What `withOthers` adds comes
 * after it, so a combined suggestion is still recognised. As the constant is declared below that
 * function, the function can't be called while the module is still loading.
 */
const ISTIRAK_KAZANCLARI = 'İştirak kazançları istisnası (640, 641)';
const YURT_DISI_ISTIRAKLER = 'Yurt dışı iştirak kazançları istisnası (640, 641)';
const TEKNOKENT_ISTISNASI = 'Teknokent kazanç istisnası';
const TEKNOKENT_ZARARI = 'Teknokent faaliyetinin zararı (KKEG’e eklenir, KVK md. 5/3)';
const PATENT_ISTISNASI = 'Patent ve faydalı model kazanç istisnası';
const HIZMET_IHRACATI_INDIRIMI = 'Hizmet ihracatı kazanç indirimi';
const YATIRIMCI_INDIRIMI = 'Girişime konan sermayenin indirimi';

/**
 * Goes along with the dividends from abroad as the reason why their figure is an estimate: the
 * full amount is offered, though by these conditions it may be half of it or nothing. Domestic
 * dividends carry no such sentence.
 */
const EXEMPT_FROM_ABROAD =
  'İstisna yalnız KVK md. 5/1-b’deki şartlarla uygulanır: pay oranı, elde tutma süresi, vergi yükü ve kazancın Türkiye’ye getirilmesi. Yalnız en az %50 pay ve getirilme şartı sağlanıyorsa kazancın yarısını yazın.';

/**
 * The spread in `suggestInputs` copies this shallowly, so answers share these empty arrays: a
 * caller has to build a new list instead of pushing into one of them.
 */
const NOTHING: VergiOnerileri = {
  run: null,
  reason: null,
  alanlar: [],
  belgeler: [],
  muavinler: [],
  takvim: [],
  oncekiKdv: null,
  ozetEkrani: null,
};

/** What the program knows that could fill a tool's form. A gap is no error: it is a reason. */
export function* suggestInputs(
  { ceyrek, ...asked }: InputOf<typeof vergiHesapOneriler>,
  { db, scope, nowDate }: Pick<HandlerContext, 'db' | 'scope' | 'nowDate'>,
): Steps<VergiOnerileri> {
  const today = todayOf({ nowDate });
  // A form asks for one quarter at most. Without one the list stays undefined rather than empty,
  // because `indirimliKv` and `geciciVergi` take a list that is there as a choice of quarters.
  const ceyrekler = ceyrek ? [ceyrek] : undefined;
  // What was found comes last, so it replaces the defaults. A field that is set to undefined would
  // replace its default as well, hence branches leave out what they don't know.
  return {
    ...NOTHING,
    ...(yield* suggestionsOf({ ...asked, ceyrekler }, { db, scope, today, formDay: today })),
  };
}

/** These read the balances of one analysis; provisional tax looks for that of its quarter. */
const OF_ONE_ANALYSIS: readonly Asked['arac'][] = [
  'kurumlar',
  'indirimliKv',
  'finansman',
  'reeskont',
  'transferFiyat',
];

/** Before it changed to balance sheets a company had a single-entry book, for which no other year's analysis stands in. */
const singleEntryPeriod = <Period>(
  db: Db,
  { companyId, yil, periodId }: Asked,
  [ofYear]: readonly Period[],
): Period | undefined => (bookOfYear(db, companyId, yil, periodId) ? ofYear : undefined);

/** Whoever has changed to balance sheets may have noted the first weeks of that year in the old book. */
const isBookLeft = (db: Db, { id, companyId, endDate }: FiscalPeriodRow): boolean =>
  bookOf(db, companyId, id) !== null && bookTypeOn(requireCompany(db, companyId), endDate) === 'bilanco';

/** A form of another year than the chosen period's is offered that year's own books, of all the ones that go furthest. */
function withOwnBooks(db: Db, asked: Asked): Asked {
  const { arac, companyId, periodId, yil } = asked;
  // Provisional tax is left out of `OF_ONE_ANALYSIS` because `geciciVergiOnerileri` does its own
  // search, which also weighs the quarter asked for. Without a year there is nothing to compare
  // the period with.
  if (!yil || !OF_ONE_ANALYSIS.includes(arac)) return asked;
  const { startDate, endDate } = namedFiscalYear(db, companyId, yil, periodId);
  // A period belongs to the year in which it ends; its first day isn't looked at. So a period that
  // began before the fiscal year still counts if it ends within it.
  const ofYear = listFiscalPeriods(db, companyId).filter(
    (period) => period.endDate > startDate && period.endDate <= endDate,
  );
  // A period that the user chose within the year stays, even if another one of that year goes
  // further.
  if (ofYear.some(({ id }) => id === periodId)) return asked;
  // Periods with an analysis are sorted by the latest end and then by the earliest start, so the
  // first is the longest of those that go furthest. Of January–March, April–June and January–June
  // the last one wins. If none was analysed, a single-entry book of the year may still give its
  // period.
  const own =
    ofYear
      .filter(({ id }) => latestRunRef(db, companyId, id))
      .sort((a, b) => compareKeys(b.endDate, a.endDate) || compareKeys(a.startDate, b.startDate))[0] ??
    singleEntryPeriod(db, asked, ofYear);
  // If the year has no books of its own the old period stays, and `fromAnalysis` then refuses
  // amounts from an analysis that ends outside the year.
  return own ? { ...asked, periodId: own.id } : asked;
}

/**
 * Replaces the request's period by one of the form's own year before it branches, so the branches
 * must read `asked` and not `request`.
 */
export function* suggestionsOf(request: Asked, ctx: Reader): Steps<Found> {
  const { db } = ctx;
  const asked = withOwnBooks(db, request);
  const { companyId, arac, yil, donem } = asked;
  switch (arac) {
    case 'kurumlar':
      // The order of the `??` chain matters: a company that doesn't owe the tax gets the reason
      // and none of its books are read for amounts; then comes the single-entry book, and the
      // trial balance last. The calendar of provisional returns stands outside the chain and is
      // filled even if the tax isn't owed.
      return {
        ...(unowed(db, asked) ??
          (yield* withYearResults(
            ctx,
            asked,
            kurumunDefterKazanci(db, asked, ctx.formDay) ?? (yield* yilOnerisi(db, asked)),
          ))),
        takvim:
          yil && !provisionalTaxExemption(typeInYear(db, companyId, yil, asked.periodId))
            ? geciciVergiSatirlari(db, taxQuartersOfYear(db, companyId, yil, asked.periodId))
            : [],
      };
    case 'gelir': {
      const { companyType, name } = requireCompany(db, companyId);
      if (isAssociationsBusiness(companyType, name)) return { reason: OF_CORPORATION };
      // A single-entry book holds the year's earnings itself. Otherwise the profit comes from the
      // trial balance, and fees still owed to a former book are mentioned beside it, since that
      // profit may lack them.
      const found = bookOfYear(db, companyId, yil, asked.periodId)
        ? defterKazanci(db, asked, ctx.formDay)
        : withFormerFees(db, asked, yield* bilancoKazanci(db, asked));
      // Reliefs, losses and paid tax are looked up by year, so without one the bare earnings are
      // all there is.
      return yil ? yield* withIncomeTaxReliefs(ctx, asked, yil, found) : found;
    }
    case 'finansman': {
      // Groups 6 and 7 are read beside the stored analysis because the financing costs and the
      // exchange losses on loans are worked out from single accounts. Without these lines the
      // costs are worked out from the analysis value and an empty list.
      const books = yield* mizanSatirlariInSteps(db, companyId, ['6', '7'], asked);
      const exchange = books && (yield* exchangeOfLoans(db, books.run.id, books.satirlar));
      const found = fromAnalysis(db, asked, (values) => [
        ['toplamYabanciKaynak', 'Toplam yabancı kaynak', values.toplamYabanciKaynak],
        ['ozKaynak', 'Öz kaynak', values.ozKaynak],
        ['finansmanGideri', FINANSMAN_GIDERI, financingCosts(values.finansmanGideri, books?.satirlar ?? [])],
        ['kurFarkiGideri', 'Borçlardan doğan kur farkı gideri', exchange?.figure ?? null],
      ]);
      const notes = [exchange?.doubt, found.run && interestBesideRestriction(db, found.run.id)];
      // The notes on doubtful exchange losses and on interest are shown only if the analysis gave
      // no reason of its own. An empty join becomes null, so that the form doesn't get a blank
      // reason.
      return { ...found, reason: found.reason ?? (notes.filter(Boolean).join(' ') || null) };
    }
    case 'tesvik':
      return belgeOnerileri(db, companyId);
    case 'indirimliKv':
      // A list of quarters leads to `withEarlierQuarters`, which drops what belongs to a whole
      // year. The certificates are spread last: if the company has none, that reason takes the
      // place of the one from the books, while the amounts stay.
      return {
        ...(yield* (asked.ceyrekler ? withEarlierQuarters : withYearResults)(
          ctx,
          asked,
          yield* yilOnerisi(db, asked),
        )),
        ...belgeOnerileri(db, companyId),
      };
    case 'adat': {
      const { muavinler, neden } = muavinSecenekleri(db, companyId, null);
      return { muavinler, reason: neden };
    }
    case 'kdv': {
      if (!donem) return {};
      const late = yield* lateDocumentsNote(db, companyId, donem);
      const refund = declaredTaxes.get().yillikKdvIadesi(db, companyId, donem);
      const reason = [...late, refund].filter(Boolean).join(' ') || null;
      const before = oncekiKdvDevri(db, companyId, donem);
      if (!before) return { reason };
      // Source, refund mark and error are taken out here so that they don't travel to the form
      // with the rest of the offer; the amount carried over goes out in minor units instead of as
      // a decimal.
      const { devreden, source: _, iadesiDusuldu: __, hata: ___, ...offer } = before;
      return {
        reason,
        oncekiKdv: { ...offer, devredenMinor: decimalToMinor(devreden) },
      };
    }
    case 'geciciVergi':
      // The choice of quarters is offered whether or not the tax is owed; it depends on the year
      // alone.
      return {
        ceyrekler: yil ? ceyrekSecenekleri(db, companyId, yil, asked.periodId) : [],
        ...(unowed(db, asked) ?? (yield* geciciVergiOnerileri(ctx, asked))),
      };
    case 'reeskont':
      return yield* reeskontOnerileri(db, asked);
    case 'transferFiyat':
      return yield* transferFiyatOnerileri(ctx, asked);
    case 'kdvIade':
      // A month or a bare year arrives in the same string parameter, and `kdvIadeOnerileri` tells
      // them apart by the hyphen.
      return kdvIadeOnerileri(db, companyId, donem ?? (yil ? String(yil) : null));
    default:
      return {};
  }
}

/**
 * Drops candidates whose figure is null. A figure of zero is an object and stays, so whoever wants
 * no zeros offered has to turn them into null first, as `unlessClosed` does.
 */
const alanlarOf = (candidates: readonly Candidate[]): VergiOnerileri['alanlar'] =>
  candidates.flatMap(([key, label, value]) =>
    value ? { key, label, figure: toCappedFigureDto(value) } : [],
  );

/** An association's business may keep a single-entry book, which has its profit in the place of a trial balance. */
function kurumunDefterKazanci(db: Db, asked: Asked, today: string | undefined): Found | null {
  const { companyId, yil, periodId } = asked;
  // Null sends the caller on to the trial balance. That happens if there is no single-entry book
  // for the year, or if the company's type is exempt from corporate tax.
  if (
    !bookOfYear(db, companyId, yil, periodId) ||
    corporateTaxExemption(typeInYear(db, companyId, yil, periodId))
  )
    return null;
  // The earnings are taken out of the answer because this form has no place for them in that
  // shape: they return below as the field `ticariBilancoKari`. Whatever else the book told, such
  // as a reason, is kept.
  const { defterKazanci: book, ...found } = defterKazanci(db, asked, today);
  // A book without withheld tax gives no `tevkifat` field at all. `withYearResults` relies on
  // that: it then looks for the amount in the provisional returns.
  return {
    ...found,
    alanlar: book
      ? [
          { key: 'ticariBilancoKari', label: `${yil} hesap özetindeki kazanç`, figure: book.kazanc },
          ...alanlarOf([
            [
              'tevkifat',
              `${yil} hesap özetindeki stopaj`,
              book.stopajMinor ? figure(fromMinor(book.stopajMinor), [], { unit: 'para' }) : null,
            ],
          ]),
        ]
      : [],
  };
}

/** Whoever doesn't owe a tax is offered no amounts for it, whatever his books hold. */
function unowed(db: Db, { arac, companyId, yil, periodId }: Asked): Found | null {
  // Null means that the tax may be owed and the caller should go on; an answer means that it
  // should stop with this reason.
  const company = requireCompany(db, companyId);
  if (isTaxedAbroad(company)) return { reason: TAXED_ABROAD };
  const { liquidatedFrom } = companyYears(db, companyId);
  // A year counts as one of liquidation if it begins on or after the day the liquidation started.
  // With a start on 10 May 2024, a tax year from that day counts and one that began on 1 January
  // 2024 doesn't.
  const isLiquidation =
    yil && liquidatedFrom && namedFiscalYear(db, companyId, yil, periodId).startDate >= liquidatedFrom;
  if (arac === 'geciciVergi' && isLiquidation)
    return { reason: 'Tasfiyede geçici vergi ödenmez (KVK md. 17).' };
  const type = typeInYear(db, companyId, yil, periodId);
  const { naceCode, name } = company;
  const why =
    arac === 'kurumlar' ? corporateTaxExemption(type) : provisionalTaxExemption(type, { naceCode, name });
  // An exemption alone isn't enough: only types that pay income tax are turned away here. Other
  // exempt types go on and are offered amounts.
  if (!paysIncomeTax(type) || !why) return null;
  const book = bookOfYear(db, companyId, yil, periodId);
  return { reason: [book?.sentence, why].filter(Boolean).join(' '), ozetEkrani: book?.ozetEkrani ?? null };
}

/** The candidates that have a figure, or why none has. */
function fields(candidates: readonly Candidate[], noneBecause: string): Found {
  const alanlar = alanlarOf(candidates);
  // One figure is enough to leave out the reason, so a caller that has something to say beside the
  // amounts must add it afterwards.
  return { alanlar, reason: alanlar.length ? null : noneBecause };
}

function noRun(db: Db, { arac, companyId, periodId, yil }: Asked, sentence: string): Found {
  // Books without a trial balance are explained by their own sentence and lead to their summary
  // screen. The sentence passed in is used only if there is no such book, after the reason why no
  // analysis is at hand.
  const book = bookOfYear(db, companyId, yil, periodId);
  if (!book) return { reason: `${calistirmaNedeni(db, companyId, periodId)} ${sentence}` };
  const companyType = typeInYear(db, companyId, yil, periodId);
  // For provisional tax the exemption comes first, then the hint that the book's summary shows
  // this tax too. For corporate tax an exemption is named; any other tool falls through to the
  // request to enter amounts by hand.
  const why =
    arac === 'geciciVergi'
      ? (provisionalTaxExemption(companyType, book) ?? 'Geçici vergisini hesap özeti de gösterir.')
      : (arac === 'kurumlar' && corporateTaxExemption(companyType)) ||
        'Mizanı olmadığı için tutar önerilemiyor; tutarları elle girin.';
  return { reason: `${book.sentence} ${why}`, ozetEkrani: book.ozetEkrani };
}

/** The profit of the year before is none of a new year that has no books yet. */
const withoutOwnBooks = (year: number, { periodLabel }: { periodLabel: string }): string =>
  `${year} yılının analizi yok (son analiz: ${periodLabel}). O yılın mizanını yükleyin ya da tutarları elle girin.`;

function fromAnalysis(
  db: Db,
  asked: Asked,
  candidates: (values: NonNullable<ReturnType<typeof analizDegerleri>>) => Candidate[],
): Found {
  // Takes the amounts of one analysis and lets `candidates` choose from them. The callback runs
  // after the check of the year, so it doesn't see the values of an analysis that was refused.
  const values = analizDegerleri(db, asked.companyId, null, asked.periodId);
  if (!values) return noRun(db, asked, 'Tutarları elle girin.');
  const { companyId, yil, periodId } = asked;
  const year = yil && namedFiscalYear(db, companyId, yil, periodId);
  // The last day of the analysis decides. For a form of calendar year 2025, an analysis up to 31
  // December 2024 is refused, while one up to 30 June 2025 passes, though it covers just part of
  // the year.
  if (year && (values.periodEnd < year.startDate || values.periodEnd > year.endDate))
    return { reason: withoutOwnBooks(yil, values) };
  return {
    run: { ...values, id: values.runId },
    ...fields(candidates(values), 'Son analizde bu tutarlar hesaplanamamış; elle girin.'),
  };
}

/** The run is that of the chosen period, which need not be the whole year of the form. */
function* yilOnerisi(db: Db, asked: Asked): Steps<Found> {
  const { donemKari } = VERGI_ONERI_HESAPLARI.value.geciciVergi;
  const read = yield* mizanSatirlariInSteps(db, asked.companyId, RESULT_AND_MEMO, asked);
  const lines = read?.satirlar ?? [];
  // Read before `fromAnalysis` because `yield*` can't be used inside the arrow function that is
  // passed to it.
  const closed = yield* closedProfitInSteps(db, asked.companyId, asked);
  const found = fromAnalysis(db, asked, ({ periodLabel, ticariBilancoKari }) => {
    // The period is named in the labels when it isn't simply the year of the form: for 2024 the
    // label "2024" adds nothing, another period label is appended after a dot. Without a year the
    // label is compared with itself, so nothing is added.
    const ofPeriod = periodLabel === String(asked.yil ?? periodLabel) ? '' : ` · ${periodLabel}`;
    // Once the accounts of group 6 are closed, 690 alone holds the profit until it goes to the tax and to 590.
    const profit =
      ticariBilancoKari ??
      unlessClosed(toplamFigure(lines, donemKari[0], -1)) ??
      closed ??
      lossWithoutIncome(lines);
    // Only the corporate tax form gets withheld tax from the vouchers, up to the end of the
    // analysed period. For other tools this is false and becomes null below, which drops the
    // candidate.
    const withheld = read && asked.arac === 'kurumlar' && withheldUntil(db, asked.companyId, read.run);
    return [
      ['ticariBilancoKari', `${DONEM_KARI}${ofPeriod}`, withoutCostsOfWorks(lines, profit)],
      ['tevkifat', `${KESILEN_VERGILER}${ofPeriod}`, withheld || null],
      ...kkegAdaylari(lines, ofPeriod),
    ];
  });
  // The note on restricted costs is worked out only when the analysis gave no reason and its lines
  // could be read.
  return {
    ...found,
    reason: found.reason ?? (read && (yield* restrictedIn(db, asked.companyId, read.run, lines))),
  };
}

const OF_CORPORATION = 'Kurumlar vergisi mükellefi gelir vergisi beyannamesi vermez (KVK md. 1).';

/** Whoever keeps a balance sheet returns the profit that it shows, with what may not be deducted (GVK md. 38, 41). */
function* bilancoKazanci(db: Db, asked: Asked): Steps<Found> {
  const { companyId, yil, periodId } = asked;
  // The refusals go from the type of company to the books: whoever pays corporate tax, then those
  // in `WITHOUT_PARTNERS`, then partnerships, whose partners file for themselves. Only after them
  // is a period looked for, so the reason named is the more basic one.
  const type = typeInYear(db, companyId, yil, periodId);
  if (!corporateTaxExemption(type)) return { reason: OF_CORPORATION };
  if (WITHOUT_PARTNERS.includes(type)) return { reason: NO_RETURN };
  if (PARTNERSHIPS[type])
    return {
      reason: `${PARTNERSHIPS[type]} gelir vergisi beyannamesi vermez: her ortak kazançtaki payını kendi beyannamesinde bildirir (GVK md. 37).`,
    };
  // Needs a period that reaches the end of the year; `yilOnerisi` is then asked about that one
  // instead of the chosen period.
  const period = yil ? periodWithYearsEnd(db, companyId, yil, periodId) : undefined;
  if (!period) return { reason: withoutYearsEnd(db, companyId, yil) };
  const { run, reason, alanlar } = yield* yilOnerisi(db, { ...asked, periodId: period.id });
  // `yilOnerisi` also offers non-deductible accounts, but only the profit is taken over. The
  // sentence below therefore asks for those costs to be added by hand.
  const earned = alanlar?.find(({ key }) => key === 'ticariBilancoKari')?.figure;
  const profit = readDecimal(earned?.value);
  if (!earned || !profit)
    return { reason: reason ?? `${period.label} kârı analizde yok; tutarları elle girin.` };
  // The form has separate places for income and costs, so the sign decides the side: a profit of
  // 125000 minor units gives 125000 and 0, a loss of the same size 0 and 125000.
  const minor = decimalToMinor(profit);
  return {
    ...(run && { run }),
    reason: [
      `${period.label} döneminin gelir tablosundan; kanunen kabul edilmeyen giderleri ekleyin.`,
      ...(reason ? [reason] : []),
    ].join(' '),
    defterKazanci: {
      tur: isFarmer(type, requireCompany(db, companyId).naceCode) ? 'zirai' : 'ticari',
      kazanc: earned,
      brutMinor: Math.max(minor, 0),
      giderMinor: Math.max(-minor, 0),
      stopajMinor: 0,
    },
  };
}

/** Books of some months tell no year's profit. */
function withoutYearsEnd(db: Db, companyId: string, year: number | null | undefined): string {
  // Without a year no period matches, so the second sentence is used. Periods that exist but end
  // too early are listed by label, so that the reader sees what is lacking.
  const own = listFiscalPeriods(db, companyId).filter((period) => period.year === year);
  return own.length
    ? `${year} yılının sonuna varan dönem yok (yalnız ${own.map(({ label }) => label).join(', ')}). Yıllık kazanç için yılın tamamının dönemini açıp mizanını yükleyin ya da tutarları elle girin.`
    : `${year ?? 'Bu'} yılının dönemi yok; tutarları elle girin.`;
}

/** Fees that a former book was still owed are earned in the year that pays them, whatever book it keeps (GVK md. 67). */
function withFormerFees(db: Db, { companyId, yil, periodId }: Asked, found: Found): Found {
  const period = yil ? periodWithYearsEnd(db, companyId, yil, periodId) : undefined;
  // Fees that are still unpaid, or were paid after the year's last day, belong to a later year and
  // are left out.
  const paid = period
    ? lateFees(db, period).filter(({ collectedOn }) => collectedOn && collectedOn <= period.endDate)
    : [];
  if (!paid.length) return found;
  const amount = formatMoneyMinor(sumMinor(paid.map(({ amountMinor }) => amountMinor)));
  const note = `Önceki serbest meslek defterinden kalan ${amount} ${yil} yılında tahsil edildi; gelir tablosunda yoksa serbest meslek kazancı olarak ayrı satırda ekleyin (GVK md. 67).`;
  // The fees are told in the reason and not added to the earnings: they may already be in the
  // income statement and would then count twice.
  return { ...found, reason: [found.reason, note].filter(Boolean).join(' ') };
}

/** Closed accounts have no balance left, which doesn't mean that nothing was booked on them. */
const unlessClosed = (balance: Figure | null): Figure | null => (balance?.value?.isZero() ? null : balance);

/**
 * One candidate for each group of accounts. The key carries the first code alone, the label lists
 * the whole group, and `withZoneLoss` finds these keys by their form `kkeg` plus digits.
 */
const kkegAdaylari = (lines: readonly MizanSatiri[], ofPeriod = ''): Candidate[] =>
  notDeductibleIn(lines).map(({ accounts, lines: own }) => {
    const sum = toplamFigure(own, '', 1);
    // The first doubt found on any of the accounts is passed on to the whole sum.
    const doubt = own.find((line) => line.doubt)?.doubt;
    return [
      `kkeg${accounts[0]}`,
      `${accounts.join(', ')} ${KKEG_ADAYI}${ofPeriod}`,
      sum && settledFigure(sum, doubt),
    ];
  });

/** What the records take off the year's earnings and those of the minimum tax alike. */
interface Reliefs {
  /**
   * Null stands for no amount to offer; `withOpenReliefs` may then explain why.
   */
  arge: Figure | null;
  teknokent: Figure | null;
}

function* reliefsOf(
  db: Db,
  { companyId, periodId }: Asked,
  year: number,
  moment: { until: string } | { today: string },
): Steps<Reliefs> {
  // Both tools get the same moment: a form of a whole year passes today, a quarter passes its last
  // day as `until`, which ends what may be counted there.
  const { kesinArgeIndirimi, teknokentIstisnasi } = incentiveTools.get();
  return {
    arge: yield* kesinArgeIndirimi(db, { companyId, periodId }, year, moment),
    teknokent: yield* teknokentIstisnasi(db, { companyId, periodId }, year, moment),
  };
}

/** Also tells of reliefs that can't be offered yet. */
function withOpenReliefs(
  db: Db,
  { companyId, periodId }: Asked,
  year: number,
  reason: string | null | undefined,
  { arge, teknokent }: Reliefs,
  until?: string,
): string | null {
  // Notes on R&D and on the technology zone are left out when their amounts are offered already.
  // The other three are told whenever there is one, even beside an offered amount.
  const open = incentiveTools.get().acikIndirimler(db, { companyId, periodId }, year, until);
  return (
    [reason, !arge && open.arge, !teknokent && open.teknokent, open.patent, open.hizmet, open.yatirimci]
      .filter(Boolean)
      .join(' ') || null
  );
}

/** Taking a suggestion fills its field, so the loss is also offered together with each account that belongs there. */
function withZoneLoss(alanlar: VergiOnerileri['alanlar'], loss: Figure | null): VergiOnerileri['alanlar'] {
  // With an account of 300 and a zone loss of 1000 the form is offered three choices: 300 alone,
  // 1000 alone and 1300 together. The single amounts stay, since the user may have filled one of
  // them in already.
  if (!loss) return alanlar;
  const together = alanlar
    .filter(({ key }) => /^kkeg\d+$/.test(key))
    .map(({ key, label, figure: account }): Candidate => {
      // The account's amount has been turned into its wire form by `alanlarOf`, so it must be
      // turned back before it can be added.
      const sum = combineSum([fromFigureDto(account), loss], 'para');
      return [key, `${label} ve teknokent faaliyetinin zararı birlikte`, sum];
    });
  // The loss gets its own key after the others were picked, so it isn't paired with itself.
  return [...alanlar, ...alanlarOf([['kkeg4691', TEKNOKENT_ZARARI, loss], ...together])];
}

/** What they take off the year's earnings alone. */
function ordinaryReliefs(
  db: Db,
  { companyId, periodId }: Asked,
  key: string,
  year: number,
  {
    until,
    beside = {},
    fromAbroad = null,
  }: {
    /**
     * Left out for a whole year; for a quarter it is that quarter's last day.
     */
    until?: string;
    /** What the form has in the same field. */
    beside?: Partial<Reliefs>;
    fromAbroad?: Figure | null;
  } = {},
): Candidate[] {
  const { hizmetIhracatiIndirimi, patentIstisnasi, yatirimciIndirimi } = incentiveTools.get();
  const patent = patentIstisnasi(db, { companyId, periodId }, year, until);
  const services = hizmetIhracatiIndirimi(db, companyId, year, until);
  const investor = yatirimciIndirimi(db, { companyId, periodId }, year, until);
  // The chain adds up: each amount includes those before it. With patent 100, services 200, no
  // investor relief and 50 from abroad the offers are 100, 300 and 350. The last one that remains
  // thus holds the total, which `withIncomeTaxReliefs` relies on, so a new relief must be passed
  // on to those after it.
  return [
    withOthers(key, PATENT_ISTISNASI, patent, beside),
    withOthers(key, HIZMET_IHRACATI_INDIRIMI, services, { ...beside, patent }),
    withOthers(key, YATIRIMCI_INDIRIMI, investor, { ...beside, patent, services }),
    withOthers(key, YURT_DISI_ISTIRAKLER, fromAbroad, { ...beside, patent, services, investor }),
  ];
}

/** A relief with those that go into the same field of the form, which takes one amount. */
function withOthers(
  key: string,
  label: string,
  own: Figure | null,
  {
    arge,
    teknokent,
    patent,
    services,
    investor,
  }: Partial<Reliefs & Record<'patent' | 'services' | 'investor', Figure | null>>,
): Candidate {
  // Names the other reliefs that have an amount; they show in the label what the sum contains.
  const names = [
    teknokent && 'teknokent istisnası',
    arge && 'Ar-Ge indirimi',
    patent && 'patent istisnası',
    services && 'hizmet ihracatı indirimi',
    investor && 'girişime konan sermaye',
  ].filter(Boolean);
  // Absent reliefs vanish here. If `own` is null the candidate has no figure even when others have
  // one, because their sum is offered by their own candidates already.
  const figures = [own, teknokent, arge, patent, services, investor].flatMap((one) => one ?? []);
  return [
    key,
    names.length ? `${label}${names.length > 1 ? ', ' : ' ve '}${names.join(' ve ')} birlikte` : label,
    own && (names.length ? combineSum(figures, 'para') : own),
  ];
}

/** Dividends of other companies, of which corporate tax may take none. */
function dividendsOf(db: Db, { companyId, yil, periodId }: Asked, lines: readonly MizanSatiri[]) {
  // The exemption is one from corporate tax, so a type that doesn't pay it gets neither of the two
  // amounts.
  const isExempt = !corporateTaxExemption(typeInYear(db, companyId, yil, periodId));
  const income = incomeOfYear(lines);
  const earned = (abroad: boolean): Figure | null => {
    const own = income.filter(({ ad }) => isCompanyAbroad(ad) === abroad);
    // A closed account has a balance of zero and is skipped. If none is left the result is null
    // instead of an exemption of zero. Income stands on the credit side, hence the −1.
    const sums = DIVIDEND_ACCOUNTS.value.flatMap(
      (prefix) => unlessClosed(toplamFigure(own, prefix, -1)) ?? [],
    );
    return isExempt && sums.length ? combineSum(sums, 'para') : null;
  };
  const fromAbroad = earned(true);
  return {
    domestic: earned(false),
    fromAbroad: fromAbroad?.value
      ? estimated(fromAbroad.value, fromAbroad.sources, EXEMPT_FROM_ABROAD, 'para')
      : null,
  };
}

/**
 * Takes the first `tevkifat` among the offers. Without one, or if its figure has no value, zero is
 * passed on.
 */
const withheldIn = (offered: VergiOnerileri['alanlar']): Decimal =>
  readDecimal(offered.find(({ key }) => key === 'tevkifat')?.figure.value) ?? ZERO;

/** What others withheld in a year, by its provisional returns: they set it off, and the year's tax takes it off once more. */
function withheldByReturns(db: Db, { companyId, periodId }: Asked, yil: number): Candidate {
  const quarters = taxQuartersOfYear(db, companyId, yil, periodId);
  const withheld = declaredTaxes
    .get()
    .oncekiGecici(db, companyId, quarters)
    .mahsupEdilenKesinti(quarters.length + 1);
  // An amount of zero or less is no suggestion, so the field then isn't offered.
  return [
    'tevkifat',
    `${yil} geçici vergi beyannamelerinde mahsup edilen kesinti`,
    withheld?.value?.gt(0)
      ? estimated(
          withheld.value,
          withheld.sources,
          'Beyannamelerde hesaplanan verginin ödenmeyen kısmıdır; yılın sonraki kesintilerini içermez.',
          'para',
        )
      : null,
  ];
}

/** What the program's own records take off the year's corporate tax, beside the profit of its books. */
function* withYearResults({ db, today }: Reader, asked: Asked, found: Found): Steps<Found> {
  const { companyId, arac, yil, periodId } = asked;
  // Reliefs, losses and returns are all looked up by year; without it the profit of the books
  // stays as it was found.
  if (!yil) return found;
  // The reduced-rate tool works the contribution out itself.
  const katki = arac === 'kurumlar' ? incentiveTools.get().yilinKatkisi(db, companyId, yil) : null;
  const reliefs = yield* reliefsOf(db, asked, yil, { today });
  const { arge, teknokent } = reliefs;
  const books = yield* mizanSatirlariInSteps(db, companyId, ['6'], asked);
  const { domestic, fromAbroad } = dividendsOf(db, asked, books?.satirlar ?? []);
  // The first three share a field and add up: with 10 for R&D, 20 for the zone and 30 of domestic
  // dividends the offers are 10, 30 and 60. `ordinaryReliefs` fills another field, so the R&D and
  // zone amounts aren't passed to it. Withheld tax from the returns is a stand-by for books that
  // gave none; offering both would let one tax show up twice.
  const results: Candidate[] = [
    ['asgaridenDusulebilirIstisnalar', `${yil} Ar-Ge ve tasarım indirimi (kesinleşmiş)`, arge],
    withOthers('asgaridenDusulebilirIstisnalar', TEKNOKENT_ISTISNASI, teknokent, { arge }),
    withOthers('asgaridenDusulebilirIstisnalar', ISTIRAK_KAZANCLARI, domestic, reliefs),
    ...ordinaryReliefs(db, asked, 'asgaridenDusulemeyenIstisnalar', yil, { fromAbroad }),
    [
      'eskiTesvikIndirimliKvAlinmayanVergi',
      `${yil} katkı kullanımı (02.08.2024 öncesi belgeler)`,
      katki?.eski ?? null,
    ],
    [
      'yeniTesvikAlinmayanVergi',
      `${yil} katkı kullanımı (02.08.2024 ve sonrası belgeler)`,
      katki?.yeni ?? null,
    ],
    yield* beyanEdilenGecici(db, companyId, yil, periodId),
    ...(found.alanlar?.some(({ key }) => key === 'tevkifat') ? [] : [withheldByReturns(db, asked, yil)]),
    ...(yield* gecmisYilZarari(db, { companyId, year: yil, periodId }, 'gecmisYilZararlari')),
  ];
  const grants = researchGrantsInProfit(incomeOfYear(books?.satirlar ?? []));
  // The zone loss is combined before the year's results are appended, since the accounts it is
  // added to come from the books.
  const alanlar = [
    ...withZoneLoss(found.alanlar ?? [], yield* incentiveTools.get().teknokentZarari(db, asked, yil)),
    ...alanlarOf(results),
  ];
  // Must follow the list of offers: it is told how much withheld tax the form is already being
  // given. `withoutLosses` below needs the finished list as well.
  const prepaid = yield* prepaidBeside(db, asked, withheldIn(alanlar));
  const ofWorks = yield* withheldOfFinishedWorks(db, asked);
  const losses = yield* withoutLosses(db, { companyId, year: yil, periodId }, alanlar);
  return {
    ...found,
    reason: withOpenReliefs(
      db,
      asked,
      yil,
      [found.reason, grants, prepaid, ofWorks, losses].filter(Boolean).join(' ') || null,
      reliefs,
    ),
    alanlar,
  };
}

/** What the program's own records take off the earnings on which a person, or each partner of a partnership, pays income tax. */
function* withIncomeTaxReliefs({ db, today }: Reader, asked: Asked, yil: number, found: Found): Steps<Found> {
  const { companyId, periodId } = asked;
  const type = typeInYear(db, companyId, yil, periodId);
  // Tax paid in advance and past losses are looked up before the company's type is tested, because
  // they are offered in each of the answers below.
  const ofYear = [
    yield* beyanEdilenGecici(db, companyId, yil, periodId),
    ...(yield* gecmisYilZarari(db, { companyId, year: yil, periodId }, 'gecmisYilZararlari')),
  ];
  // Companies that pay corporate tax and those in `WITHOUT_PARTNERS` get nothing from the reliefs
  // of this form.
  if (!corporateTaxExemption(type) || WITHOUT_PARTNERS.includes(type))
    return { ...found, alanlar: alanlarOf(ofYear) };
  const reliefs = yield* reliefsOf(db, asked, yil, { today });
  const { arge, teknokent } = reliefs;
  // All reliefs go into one field here, so those of R&D and the zone are passed on as `beside`.
  // With 10, 20 and a patent relief of 5 the offers are 10, 30 and 35.
  const taken = alanlarOf([
    ['kazancIndirimleri', ARGE_INDIRIMI, arge],
    withOthers('kazancIndirimleri', TEKNOKENT_ISTISNASI, teknokent, { arge }),
    ...ordinaryReliefs(db, asked, 'kazancIndirimleri', yil, { beside: reliefs }),
  ]);
  // The notes on prepaid and withheld tax are skipped for a partnership, whose partners return
  // their shares themselves.
  const prepaid = PARTNERSHIPS[type] ? null : yield* prepaidBeside(db, asked, withheldIn(alanlarOf(ofYear)));
  const ofWorks = PARTNERSHIPS[type] ? null : yield* withheldOfFinishedWorks(db, asked);
  const told = [found.reason, prepaid, ofWorks].filter(Boolean).join(' ');
  const reason = withOpenReliefs(db, asked, yil, told, reliefs);
  // The last offer includes the ones before it, so its amount is the total of the reliefs.
  const all = taken.at(-1);
  // A partnership's reliefs aren't offered as fields but told in a sentence, because each partner
  // writes down a share and not the whole amount.
  if (!PARTNERSHIPS[type] || !all) return { ...found, reason, alanlar: [...alanlarOf(ofYear), ...taken] };
  const shared = `Kazançtan ayrıca düşülür: ${all.label} ${formatTRY(all.figure.value)}; her ortak payına düşeni "${KAZANC_INDIRIMLERI}" alanına yazar.`;
  return { ...found, reason: [reason, shared].filter(Boolean).join(' '), alanlar: alanlarOf(ofYear) };
}

/**
 * Without a list of quarters the whole year is taken; `withEarlierQuarters` passes a shorter one,
 * so that a quarter isn't credited with its own or later payments.
 */
function* beyanEdilenGecici(
  db: Db,
  companyId: string,
  yil: number,
  periodId: string | null | undefined,
  quarters = taxQuartersOfYear(db, companyId, yil, periodId),
): Steps<Candidate> {
  return [
    'odenenGeciciVergi',
    `${yil} geçici vergi beyannamelerinde ödenecek vergi`,
    yield* declaredTaxes.get().gecici(db, companyId, quarters),
  ];
}

/** A quarter's tax takes nothing of what the whole year has earned, and of what was paid only that of earlier ones. */
function* withEarlierQuarters({ db }: Reader, asked: Asked, found: Found): Steps<Found> {
  const { companyId, yil, periodId, ceyrekler = [] } = asked;
  if (!yil) return found;
  // A quarter must come before each one asked for: [3] leaves 1 and 2, [2, 3] leaves only 1.
  const earlier = taxQuartersOfYear(db, companyId, yil, periodId).filter(({ number }) =>
    ceyrekler.every((quarter) => number < quarter),
  );
  // Of the books' offers only the profit survives; non-deductible accounts are dropped along with
  // the rest. For the first quarter the list of earlier ones is empty and no paid tax is offered.
  return {
    ...found,
    alanlar: [
      ...(found.alanlar ?? []).filter(({ key }) => key === 'ticariBilancoKari'),
      ...alanlarOf(earlier.length ? [yield* beyanEdilenGecici(db, companyId, yil, periodId, earlier)] : []),
    ],
  };
}

function* gecmisYilZarari(
  db: Db,
  asked: { companyId: string; year: number; periodId: string | null },
  key: string,
): Steps<Candidate[]> {
  // The key is passed in because the forms of a year and of a quarter name the field differently.
  const losses = yield* lossesBefore(db, asked);
  return losses ? [[key, losses.label, losses.figure]] : [];
}

function* withoutLosses(
  db: Db,
  asked: { companyId: string; year: number; periodId: string | null },
  offered: VergiOnerileri['alanlar'],
): Steps<string | null> {
  // The beginning `gecmisYilZarar` fits both `gecmisYilZararlari` and `gecmisYilZarari`, so one
  // test serves both forms. A note on untold losses appears only when none is offered.
  return offered.some(({ key }) => key.startsWith('gecmisYilZarar')) ? null : yield* lossesUntold(db, asked);
}

function belgeOnerileri(db: Db, companyId: string): Found {
  // Certificates whose status no longer lets them be used are filtered out by the query, so the
  // reason below may also appear for a company that has others.
  const usable = { companyIds: [companyId], statuses: USABLE_CERTIFICATE_STATUSES };
  const belgeler = listIncentiveCertificates(db, usable).map((row) => ({
    id: row.id,
    label: [row.certificateNo, row.subject].filter(Boolean).join(' · '),
    yatirimaKatkiOrani: row.contributionRate,
    vergiIndirimOrani: row.discountRate,
    sabitYatirimMinor: row.investmentMinor,
    rejim: row.regime,
    bolge: row.region,
    belgeTarihi: row.issueDate,
  }));
  return belgeler.length ? { belgeler } : { reason: 'Bu şirketin kayıtlı teşvik belgesi yok.' };
}

/** `direction` −1 turns a credit balance positive. */
function toplamFigure(lines: readonly MizanSatiri[], prefix: string, direction: 1 | -1): Figure | null {
  // No matching account gives null, whereas accounts that cancel out give a figure of zero.
  // `unlessClosed` and the test of 690 build on that difference. With −1 a net balance of −500
  // becomes 500.
  const under = linesUnder(lines, prefix);
  const total = topla(under.map(({ net }) => net)).times(direction);
  return under.length
    ? figure(
        total,
        under.map(({ source }) => source),
        { unit: 'para' },
      )
    : null;
}

/** Every quarter's amounts run from the first day of the fiscal year. */
const ceyrekSecenekleri = (db: Db, companyId: string, yil: number, periodId: string | null) =>
  taxQuartersOfYear(db, companyId, yil, periodId).map(({ number, endDate }, _, [first]) => ({
    donem: number,
    etiket: `${number}. dönem (${monthNames({ startDate: first?.startDate ?? endDate, endDate })})`,
  }));

/** A quarter whose last month still ran when the analysis was made hasn't earned what it will. */
function runningMonth(db: Db, { id }: MizanSatirlari['run']): string | null {
  const read = completedRunRef(db, id);
  // Compares the last booked day with the end of the period that the trial balance was loaded for:
  // books up to 14 June in a period up to 30 June give the sentence, books up to 30 June give
  // null.
  const until = read && bookedPeriod(db, read.trialBalanceId).endDate;
  return until && until < heldPeriod(db, read.trialBalanceId).endDate
    ? `Kayıtlar ${formatDateTR(until)} gününe kadar gidiyor; dönemin sonraki günleri eksik.`
    : null;
}

/**
 * What a finished analysis and books that still wait for one have in common; helpers that take
 * this work for both.
 */
type BooksPlace = Pick<MizanSatirlari['run'], 'periodId' | 'periodEnd'>;

/** The books go on while a newer analysis waits for somebody to accept its warnings. */
function bookedUntil(db: Db, companyId: string, { periodId, periodEnd }: BooksPlace): string {
  const mizan = guncelMizan(db, companyId, periodId);
  // Without a current trial balance the end of the analysed period is the best day known.
  return mizan ? bookedPeriod(db, mizan.id).endDate : periodEnd;
}

/** A period's books whose first analysis waits for somebody to accept its warnings. */
function waitingBooks(db: Db, { companyId, periodId }: Asked) {
  // The company is compared because the period is looked up by its id alone; one of another
  // company counts as not found.
  const period = getFiscalPeriod(db, periodId ?? '');
  return period?.companyId === companyId && guncelMizan(db, companyId, period.id)
    ? { periodId: period.id, periodStart: period.startDate, periodEnd: period.endDate }
    : null;
}

function* geciciVergiOnerileri(ctx: Reader, asked: Asked): Steps<Found> {
  const { db, formDay } = ctx;
  const { donemKari, vergiKarsiligi } = VERGI_ONERI_HESAPLARI.value.geciciVergi;
  const { companyId, periodId, yil, ceyrekler: entered } = asked;
  const held = yield* mizanSatirlariInSteps(db, companyId, RESULT_AND_MEMO, asked);
  const years = companyYears(db, companyId);
  // Books whose analysis isn't finished still have a place in time, which is enough to find the
  // fiscal year and to read a quarter below.
  const heldAt = held?.run ?? waitingBooks(db, asked);
  const days = heldAt && { startDate: heldAt.periodStart, endDate: heldAt.periodEnd };
  const fiscalYear = days && years.fiscalYearOf(days);
  // The year asked for goes first. Without it the quarters are those of the year in which the
  // books lie, and without books there are none.
  const quarters = yil
    ? taxQuartersOfYear(db, companyId, yil, periodId)
    : fiscalYear
      ? years.taxQuartersOf(fiscalYear)
      : [];
  const [firstQuarter] = quarters;
  const chosen = fiscalYear ? null : getFiscalPeriod(db, periodId ?? '');
  const chosenYear = fiscalYear ?? (chosen && years.fiscalYearOf(chosen));
  // Years are compared by the month in which they begin and not by number, so a fiscal year that
  // doesn't start in January is matched too. A form for 2025 with books of 2024 compares January
  // 2025 with January 2024.
  const isOtherYear =
    chosenYear && firstQuarter && monthOf(firstQuarter.startDate) !== monthOf(chosenYear.startDate);
  if (firstQuarter && (isOtherYear || (chosen && isBookLeft(db, chosen)))) {
    // The chosen period doesn't hold the books of the year that the form asks for.
    const ofYear = listFiscalPeriods(db, companyId)
      .filter((period) => monthOf(years.fiscalYearOf(period).startDate) === monthOf(firstQuarter.startDate))
      .sort((a, b) => compareText(b.endDate, a.endDate));
    // Still sorted by the latest end, so the first entry is the analysis that goes furthest.
    const analysed = ofYear.filter((period) => latestRunRef(db, companyId, period.id));
    const asEntered = quarters.find(({ number }) => entered?.length && number === Math.max(...entered));
    // An analysis that ends exactly with the quarter asked for is best, then the one that goes
    // furthest. The single-entry book is considered only for another year, not when the old book
    // of a changed company was chosen.
    const own =
      analysed.find(({ endDate }) => endDate === asEntered?.endDate) ??
      analysed[0] ??
      (isOtherYear ? singleEntryPeriod(db, asked, ofYear) : undefined);
    // Starts over with the period of the right year, so that books, fiscal year and quarters are
    // read again together instead of being mixed from two periods.
    if (own) return yield* geciciVergiOnerileri(ctx, { ...asked, periodId: own.id });
  }
  // If no period of that year was found, the books at hand are put aside so that none of their
  // amounts are offered. `held` is kept to name the analysis in the reason.
  const [read, place] = isOtherYear ? [null, null] : [held, heldAt];
  // The amounts of a quarter begin with the fiscal year.
  const atEnd =
    read && days && fiscalYear && monthOf(days.startDate) === monthOf(fiscalYear.startDate)
      ? quarters.find(({ endDate }) => endDate === days.endDate)
      : undefined;
  const running = read && atEnd ? runningMonth(db, read.run) : null;
  // The length is tested first because the maximum of an empty list is minus infinity.
  const askedQuarter = quarters.find(({ number }) => entered?.length && number === Math.max(...entered));
  // An analysis whose last month still runs counts for its quarter only if that quarter was asked
  // for. With June booked up to the 14th, a request for quarter 2 gets it with a doubt, and a form
  // without a quarter falls back on an earlier one.
  const ofRun = running && atEnd !== askedQuarter ? undefined : atEnd;
  // A quarter that was asked for has the last word, even if the analysis ends with another one.
  const last = entered ? askedQuarter : ofRun;
  // NaN stands for an unknown year; the losses below test for a whole number before they look
  // anything up.
  const year = yil ?? (read && getFiscalPeriod(db, read.run.periodId)?.year) ?? Number.NaN;
  const book = read ? null : yield* defterCeyregi(db, asked, entered, formDay);
  // By the day on which a quarter's tax is declared the books hold weeks of the next one.
  const booked = place && bookedUntil(db, companyId, place);
  // Without a chosen quarter the latest one that is fully booked is taken: books up to 20 July
  // give the quarter that ended on 30 June.
  const quarter = last ?? (booked ? quarters.findLast(({ endDate }) => endDate <= booked) : undefined);
  // The quarter's own books, from the first day of the fiscal year, are read only when the
  // analysis can't serve: it ends elsewhere, its month still runs, or there is none yet.
  const books =
    place && fiscalYear && quarter && (running || quarter !== ofRun)
      ? yield* quarterBooks(
          db,
          { companyId, periodId: place.periodId },
          { startDate: fiscalYear.startDate, endDate: quarter.endDate },
        )
      : null;
  /** The quarter whose earnings are offered. */
  const earned = last ?? (books ? quarter : quarters.find(({ number }) => number === book?.donem));
  // Reliefs and the zone loss are cut off at the end of this quarter. Without a quarter they
  // aren't looked up at all.
  const until = earned?.endDate;
  const reliefs = until ? yield* reliefsOf(db, asked, year, { until }) : { arge: null, teknokent: null };
  const { arge, teknokent } = reliefs;
  // The quarter's books take precedence over the analysis, whose lines may run beyond that quarter
  // or stop short of it. What follows is calculated from these lines.
  const satirlar = books?.satirlar ?? read?.satirlar ?? [];
  const { domestic, fromAbroad } = dividendsOf(db, { ...asked, yil: year }, satirlar);
  const ofRecords: Candidate[] = [
    ['arge', ARGE_INDIRIMI, arge],
    withOthers('teknokent', TEKNOKENT_ISTISNASI, teknokent, { arge }),
    ...(until
      ? ordinaryReliefs(db, asked, 'asgaridenDusulemeyen', year, { until, fromAbroad })
      : [withOthers('asgaridenDusulemeyen', YURT_DISI_ISTIRAKLER, fromAbroad, {})]),
    ...(Number.isInteger(year)
      ? yield* gecmisYilZarari(db, { companyId, year, periodId }, 'gecmisYilZarari')
      : []),
  ];
  const zoneLoss = until ? yield* incentiveTools.get().teknokentZarari(db, asked, year, until) : null;
  const withOpen = (reason: string | null | undefined) =>
    until ? withOpenReliefs(db, asked, year, reason, reliefs, until) : (reason ?? null);
  // Earlier returns end before the lowest quarter entered, whatever number is passed in; the
  // number counts only when nothing was entered.
  const ofEarlierQuarters = (number: number | undefined) =>
    oncekiVergi(db, companyId, quarters, entered ? Math.min(...entered) : number);
  if (!place || !fiscalYear || !(read || books)) {
    // Analysed books that were put aside lead to the sentence that the year has none of its own;
    // otherwise `noRun` explains. What the records and a single-entry book know is still offered
    // below, so this answer may hold amounts and a reason at once.
    const none =
      held && yil && !read
        ? { reason: withoutOwnBooks(yil, held.run) }
        : noRun(db, asked, 'Ara dönem mizanı analiz edilince dönem kârı ve KKEG hesapları önerilir.');
    return {
      ...none,
      reason: withOpen([none.reason, ...(book?.perhapsLacking ?? [])].filter(Boolean).join(' ')),
      alanlar: [
        ...(book?.kazanc
          ? [
              ...alanlarOf([
                ['donem', 'Hesap özetinin geçici vergi dönemi', figure(book.donem, [], { unit: 'adet' })],
              ]),
              {
                key: 'ticariKar',
                label: `${book.donem}. dönem hesap özetindeki kazanç`,
                figure: book.kazanc,
              },
              ...(readDecimal(book.stopaj.value)?.gt(0)
                ? [
                    {
                      key: 'kesinti',
                      label: `${book.donem}. dönem hesap özetindeki stopaj`,
                      figure: book.stopaj,
                    },
                  ]
                : []),
            ]
          : []),
        ...withZoneLoss(alanlarOf([...ofRecords, ...ofEarlierQuarters(book?.donem)]), zoneLoss),
      ],
    };
  }
  // Null if the amounts come from books whose analysis still waits; `books` then supplies the
  // lines.
  const run = read?.run ?? null;
  // The quarter to which the offered amounts belong. It stays undefined for an analysis that
  // doesn't fit a quarter, whose profit is then offered under `ceyreksizKar` unless quarters were
  // entered.
  const own = books ? quarter : ofRun;
  const grants = researchGrantsInProfit(incomeOfYear(satirlar));
  // A balance other than zero on this account is taken as the profit itself and offered as `h690`.
  // At zero or without such an account the profit comes from the income accounts.
  const closed = toplamFigure(satirlar, donemKari[0], -1);
  // In an interim trial balance 690 has no balance yet; the accounts of groups 6 and 7 are still open.
  const finished = books?.finishedWork ?? (run ? yield* finishedWorkInSteps(db, run.id) : ZERO);
  /** What works over several years have earned is no part of a quarter's base. */
  const ofQuarters = (profit: Figure | null | undefined): Figure | null =>
    profit?.value && !finished.isZero()
      ? { ...profit, value: profit.value.minus(finished) }
      : (profit ?? null);
  // The books may be closed by the day on which the last quarter's tax is declared.
  const closedYear = run && own ? yield* closedProfitInSteps(db, companyId, asked) : null;
  // Used when the analysis serves and no quarter's books were read. The costs of works are put
  // right first and the result of finished works is taken off after that: a profit of 900 with
  // finished works of 200 gives 700.
  const profitOf = () => {
    // This `earned` is an amount and hides the quarter of the same name outside.
    const earned = run && analizDegerleri(db, companyId, run.id)?.ticariBilancoKari;
    const profit = ofQuarters(
      withoutCostsOfWorks(satirlar, earned ?? closedYear ?? lossWithoutIncome(satirlar)),
    );
    // The sentence on missing days is attached to the figure only if it is offered as a quarter's
    // profit.
    return profit && settledFigure(profit, own && running);
  };
  const withheld = own ? withheldUntil(db, companyId, place, own.endDate) : null;
  // A second way to withheld tax, tried when the vouchers gave none. It yields either a figure,
  // which becomes the candidate, or a doubt, which goes into the reason below.
  const onBalances = own && !withheld && !books ? yield* withheldOnBalances(db, companyId, asked) : null;
  const candidates: Candidate[] = [
    ['donem', 'Tutarların geçici vergi dönemi', own ? figure(own.number, [], { unit: 'adet' }) : null],
    closed?.value?.isZero() === false
      ? ['h690', '690 Dönem kârı veya zararı (kâr artı)', ofQuarters(closed)]
      : own || entered
        ? [
            'ticariKar',
            DONEM_KARI,
            books
              ? ofQuarters(withoutCostsOfWorks(satirlar, books.kar ?? lossWithoutIncome(satirlar)))
              : profitOf(),
          ]
        : [
            'ceyreksizKar',
            `${DONEM_KARI} · ${run?.periodLabel} (bir geçici vergi döneminin kârı değil)`,
            profitOf(),
          ],
    [
      'kesinti',
      KESILEN_VERGILER,
      withheld ?? (onBalances && 'figure' in onBalances ? onBalances.figure : null),
    ],
    ...ofRecords,
    withOthers('istirak', ISTIRAK_KAZANCLARI, domestic, reliefs),
    ...ofEarlierQuarters(own?.number),
    ['h691', '691 Dönem kârı vergi karşılığı', unlessClosed(toplamFigure(satirlar, vergiKarsiligi, 1))],
    ...kkegAdaylari(satirlar),
  ];
  const found = fields(candidates, 'Son çalıştırmanın mizanında 690, 691 veya KKEG hesabı bulunmuyor.');
  const told = finished.isZero() ? [] : [withoutFinishedWork(finished)];
  // Which quarter it is hangs on the year.
  const doubt = onBalances && 'doubt' in onBalances ? onBalances.doubt : null;
  // Looks at the offers to see whether past losses are among them, so it has to come after
  // `fields`.
  const losses = own ? yield* withoutLosses(db, { companyId, year, periodId }, found.alanlar ?? []) : null;
  const restricted = run && own && !books ? yield* restrictedIn(db, companyId, run, satirlar) : null;
  // Uncertainty about the fiscal year takes the place of the reason for lacking amounts, since the
  // quarter itself depends on it. The other notes are added to either of them.
  const reason =
    [fiscalYear.unsure || found.reason, ...told, restricted, grants, losses, doubt]
      .filter(Boolean)
      .join(' ') || null;
  // The later fields replace those of `found`: the list now has the zone loss in it and the reason
  // names the open reliefs.
  return {
    run,
    ...found,
    alanlar: withZoneLoss(found.alanlar ?? [], zoneLoss),
    reason: withOpen(reason),
  };
}

const KESILEN_VERGILER = 'Yılbaşından beri kesilen vergiler (193)';

function withheldUntil(
  db: Db,
  companyId: string,
  { periodId, periodEnd }: BooksPlace,
  day = periodEnd,
): Figure | null {
  // Reads the period's current trial balance, which may be newer than the analysis, and counts
  // vouchers up to the given day. A quarter passes its last day; otherwise the period's end
  // applies.
  const amount = withheldByVouchers(db, guncelMizan(db, companyId, periodId), day);
  return amount
    ? estimated(
        amount,
        [
          src('mizan', PREPAID_TAX_ACCOUNT, `Kesilen vergiler · ${formatDateTR(day)} gününe kadar`, {
            amount,
          }),
        ],
        'Adında kesinti ya da stopaj geçen 193 alt hesaplarının borç hareketi ile faiz gelirinin fişinde kesilen vergidir.',
        'para',
      )
    : null;
}

/** What the returns before a quarter have calculated; without a quarter, before the next one to be filed. */
function oncekiVergi(
  db: Db,
  companyId: string,
  quarters: readonly TaxQuarter[],
  asked: number | undefined,
): Candidate[] {
  const { sonVerilen, hesaplanan, mahsupEdilenKesinti } = declaredTaxes
    .get()
    .oncekiGecici(db, companyId, quarters);
  // Without a quarter the next one to file is meant: if quarter 2 was the last one filed, this is
  // 3 and the offers cover what came before it.
  const first = asked ?? sonVerilen + 1;
  // A company that was founded in May begins with the second quarter.
  return quarters.findIndex(({ number }) => number === first) > 0
    ? [
        [
          `oncekiHesaplanan.${first}`,
          `${first}. dönemden öncekilerin hesaplanan geçici vergisi`,
          hesaplanan(first),
        ],
        [
          `oncekiMahsupEdilenKesinti.${first}`,
          `${first}. dönemden öncekilerin mahsup edilen kesintisi`,
          mahsupEdilenKesinti(first),
        ],
      ]
    : [];
}

function* reeskontOnerileri(db: Db, asked: Asked): Steps<Found> {
  const { alacak, borc } = VERGI_ONERI_HESAPLARI.value.reeskont;
  const read = yield* mizanSatirlariInSteps(db, asked.companyId, [...alacak, ...borc], asked);
  if (!read) return noRun(db, asked, 'Senet hesaplarının bakiyesi önerilemiyor; senetleri elle girin.');
  const satirlar = liraNotes(read.satirlar);
  const candidates: Candidate[] = [];
  for (const prefix of alacak) {
    // Gives up control between two accounts and hands over no value.
    yield;
    const balance = toplamFigure(satirlar, prefix, 1);
    candidates.push([`h${prefix}`, `${prefix} Alacak senetleri bakiyesi`, balance]);
  }
  for (const prefix of borc) {
    yield;
    // Notes payable have credit balances, so the sign is turned to make them positive like the
    // receivables above.
    const balance = toplamFigure(satirlar, prefix, -1);
    candidates.push([`h${prefix}`, `${prefix} Borç senetleri bakiyesi`, balance]);
  }
  return {
    run: read.run,
    ...fields(candidates, 'Son çalıştırmanın mizanında senet hesabı (121, 221, 321, 421) yok.'),
  };
}

/** Nobody looks through more suggestions. */
export const MOST_ACCOUNTS = 100;

function* transferFiyatOnerileri({ db, scope }: Reader, asked: Asked): Steps<Found> {
  const read = yield* mizanSatirlariInSteps(
    db,
    asked.companyId,
    VERGI_ONERI_HESAPLARI.value.transferFiyat,
    asked,
  );
  const held = read?.satirlar ?? [];
  // Archived companies are included, since an account may still bear the name of one.
  const sisters = read
    ? sisterAccounts(
        db,
        { companyId: asked.companyId, startDate: read.run.periodStart },
        held.map(({ kod, ad }) => ({ accountCode: kod, accountName: ad })),
        companyIdsEvenArchived({ scope }),
      )
    : [];
  // An account without a balance is left out, even if it belongs to a related party.
  const accounts = held.filter(
    ({ kod, ad, net }) =>
      !net.isZero() && (lenderOf(kod, ad, sisters.includes(kod)) || isDividendOwed(kod, ad)),
  );
  // Sorted by size whatever the sign, on a copy. With 130 accounts the 100 largest remain; up to
  // the limit the very same array is passed on, and the reason below compares the two by identity
  // to see whether anything was cut.
  const offered =
    accounts.length > MOST_ACCOUNTS
      ? accounts.toSorted((a, b) => b.net.abs().comparedTo(a.net.abs())).slice(0, MOST_ACCOUNTS)
      : accounts;
  const { yil, companyId, periodId } = asked;
  // The first day of the form's year. For a calendar year 2024, a company closed in May 2024 is
  // still offered and one closed in 2023 isn't; without a year only active ones are.
  const firstDay = yil && companyYears(db, companyId, periodId).numberedFrom(yil).yearOf(yil).startDate;
  const iliskiliAdaylari = [
    ...listCompanies(db, { companyIds: companyIdsInReach({ db, scope }) })
      // What was dealt with a company before it closed is told for that year, too.
      .filter(
        ({ id, status, closedFrom }) =>
          id !== companyId && (status === 'aktif' || (firstDay && closedFrom && closedFrom > firstDay)),
      )
      .map(({ name }) => ({ ad: name, kaynak: 'sirketKarti' as const, hesap: null, bakiye: null })),
    ...offered.map(({ kod, ad, net, source }) => ({
      ad: ad || kod,
      kaynak: 'mizan' as const,
      hesap: kod,
      bakiye: toFigureDto(figure(net.abs(), [source], { unit: 'para' })),
    })),
  ];
  const none =
    'Programda başka şirket kartı veya mizanda 131 / 231 / 331 / 431 alt hesabı bulunamadı; ilişkili kişileri elle girin.';
  const cut = `Mizanda ${formatInteger(accounts.length)} ilişkili kişi hesabı var; bakiyesi en yüksek ${MOST_ACCOUNTS} hesap önerildi, ötekileri elle girin.`;
  // The reason about the cut list stands beside the offers, while the other one is used when
  // neither a company nor an account was found.
  return {
    run: read?.run ?? null,
    iliskiliAdaylari,
    reason: iliskiliAdaylari.length ? (offered === accounts ? null : cut) : none,
  };
}

/** A yearly refund starts from what its December carried over. */
function kdvIadeOnerileri(db: Db, companyId: string, period: string | null): Found {
  if (!period) return {};
  // A bare year becomes its December: "2024" is read as "2024-12", and "2024-05" stays as it is.
  const donem = period.includes('-') ? period : `${period}-12`;
  const filedFor = (label: string) => declaredTaxes.get().kdv(db, companyId, label);
  // A yearly request may find its VAT in a quarterly return, so the fourth quarter is tried if
  // December has none. For a single month this isn't done, because a quarter's amounts would be
  // too large.
  const filed = filedFor(donem) ?? (donem === period ? null : filedFor(`${period}-Q4`));
  if (filed)
    return fields(
      [
        ['hesaplananKdv', 'Beyan edilen hesaplanan KDV', filed.hesaplanan],
        ['indirilecekKdv', 'Toplam indirilecek KDV (devreden dahil)', filed.indirilecek],
      ],
      '',
    );
  // The saved calculation is consulted only when no return was found, as it may differ from what
  // was declared.
  const row = latestMonthlyVat(db, companyId, donem);
  if (!row)
    return {
      reason: `${formatMonth(donem)} dönemi için kayıtlı KDV hesabı yok; hesaplanan ve indirilecek KDV'yi beyannameden yazın.`,
    };
  const saved = savedVat(db, row);
  if (!saved) return {};
  const { result: sonuc, outdated } = saved;
  const source = src('kayit', row.id, `Kayıtlı KDV hesabı: ${row.title} (${donem})`, {
    table: 'tax_calculations',
    date: row.asOf,
  });
  const item = (key: string) => readDecimal(kalemOf(sonuc, key)?.value);
  // The amount marked as declared goes first; the calculated one fills in for results that lack
  // it.
  const declared = item('beyanEdilenHesaplananKdv') ?? item('hesaplananKdv');
  const carried = item('oncekiDonemDevreden');
  // The form wants the deductible VAT with what was carried over: 800 and 200 give 1000. If the
  // carried amount is unknown, 800 is offered as a partial figure that names what it lacks.
  // Without the 800 there is no suggestion.
  const deductible = item('indirilecekKdv')?.plus(carried ?? 0) ?? null;
  return fields(
    [
      [
        'hesaplananKdv',
        'Beyan edilen hesaplanan KDV',
        declared && settledFigure(figure(declared, [source], { unit: 'para' }), outdated),
      ],
      [
        'indirilecekKdv',
        'Toplam indirilecek KDV (devreden dahil)',
        deductible &&
          (carried
            ? settledFigure(figure(deductible, [source], { unit: 'para' }), outdated)
            : partial(deductible, [source], ['önceki dönemden devreden KDV'], 'para')),
      ],
    ],
    'Kayıtlı KDV hesabında bu tutarlar hesaplanamamış; beyannameden yazın.',
  );
}
