// What the comparisons with the ledger read: declarations, bank statements and invoice lists.
import {
  BEYAN_MUAVIN_ESLEMELERI,
  type BeyanMuavinGirdisi,
  type BeyanTutari,
  ERTELENEN_KDV,
  HAKEDISLER,
  SORUMLU_KDV,
} from '#engine/karsilastirma/beyan-muavin.ts';
import {
  EFATURA_MUAVIN_ONEKI,
  EFATURA_TOPLAM_ESLEMELERI,
  type EfaturaListesi,
  type EfaturaMuavinGirdisi,
} from '#engine/karsilastirma/efatura-muavin.ts';
import {
  ARALIK_KESISMIYOR,
  type Ekstre102Girdisi,
  type EkstreHesabi,
} from '#engine/karsilastirma/ekstre-102.ts';
import { tutarOf, type Yon } from '#engine/karsilastirma/kind.ts';
import { anaHesapKodu, canonicalCode, postedCode } from '#shared/analiz/accounts/account-code.ts';
import { TURET_HESAPLAR } from '#shared/beyanname/estimates/accounts.ts';
import {
  damgaIcindeMi,
  kesilenVergiHesabiMi,
  withheldDutyAmong,
} from '#shared/beyanname/estimates/withholding.ts';
import { type DeclarationTotals, storedTotals } from '#shared/beyanname/records/totals.ts';
import { vatResultOf } from '#shared/beyanname/records/vat-result.ts';
import type { MutabakatSonucu } from '#shared/contracts/beyanname/mutabakat-sonucu.ts';
import type { Steps } from '#shared/data/steps.ts';
import { addDays, localDateIso } from '#shared/dates/iso-date.ts';
import { monthOf } from '#shared/dates/months.ts';
import { closableSpan, meets, monthSpan } from '#shared/dates/span.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { src } from '#shared/money/source-ref.ts';
import { taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import { isOfCompany } from '#shared/sirket/periods/company-months.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import { granularityOf, monthsOfPeriod } from '#shared/sirket/periods/period-label.ts';
import { foldChars } from '#shared/text/folding.ts';
import { isAskedBack } from '#shared/vergi/kdv/carried.ts';
import { listeyiEslestir, monthsOf } from '../beyanname/mutabakat/reconcile.ts';
import { aylikKdv1 } from '../beyanname/records/coverage.ts';
import { vatNettedWith } from '../beyanname/records/netted-with.ts';
import type { Db } from '../db/connection.ts';
import { findById } from '../db/history/save.ts';
import { bankAccounts } from '../db/schema/index.ts';
import { linesOfAccounts } from '../db/stores/analiz/trial-balance-lines.ts';
import { guncelMizan } from '../db/stores/analiz/trial-balances.ts';
import { type BankAccountRow, listBankAccounts } from '../db/stores/banka/banks.ts';
import { ledgerCodeOn } from '../db/stores/banka/ledger-codes.ts';
import { etiketOf, follow, guncelTlMuavin } from '../db/stores/belge/current-ledger.ts';
import { heldBooks } from '../db/stores/belge/journal-opening.ts';
import { hasLedgerEntries, muavinAnaHesaplari } from '../db/stores/belge/ledger-entries.ts';
import type { Ledger } from '../db/stores/belge/ledger-parts.ts';
import {
  debitedFirstInSteps,
  monthsTakingOverInSteps,
  muavinAnaHesapToplamlariInSteps,
  muavinAylikHesapToplamlariInSteps,
  muavinAylikToplamlariInSteps,
  muavinAzalanInSteps,
  muavinDevirInSteps,
  muavinHesapKodlariInSteps,
  muavinHesapToplamiInSteps,
  muavinTersKayitlariInSteps,
} from '../db/stores/belge/ledger-totals.ts';
import type { HeldDays } from '../db/stores/belge/newer-uploads.ts';
import {
  carriedVatTakenOver,
  monthsHidingTakenBack,
  takenBack,
  taxesTakenOver,
} from '../db/stores/belge/taken-back.ts';
import {
  movedWithinInSteps,
  vatTakenBackInSteps,
  withheldOnBothSidesInSteps,
  withheldTaxGivenBackInSteps,
} from '../db/stores/belge/vat-taken-back.ts';
import {
  currentDeclaration,
  type DeclarationRow,
  listDeclarations,
} from '../db/stores/beyanname/declarations.ts';
import { listReconciliationFiles } from '../db/stores/beyanname/reconciliation-files.ts';
import { fixedDutiesOnSlips } from '../db/stores/beyanname/slip-duties.ts';
import { ekstreSatirToplami } from '../db/stores/nakit/bank-statement-lines.ts';
import {
  type BankStatementRow,
  ekstreHesapOzetleri,
  listStatementsTouching,
} from '../db/stores/nakit/bank-statements.ts';
import { companyYears } from '../db/stores/sirket/fiscal-years.ts';
import type { FiscalPeriodRow } from '../db/stores/sirket/periods.ts';
import { oncekiKdvDevri } from '../vergi/girdiler/saved.ts';
import type { Books } from './books.ts';
import { booksOfBalances } from './monthly-balances.ts';

/**
 * Only part of this account belongs to the withholding return, so its sums never come from the
 * main account as a whole. They are picked by sub-account further down and filed under this code
 * again.
 */
const ODENECEK_VERGI = TURET_HESAPLAR.value.odenecekVergi;

/**
 * Gives either a ledger or the reason why there is none, never both, so callers can branch on
 * `muavin` alone and pass `neden` on. The accounts asked for go into the lookup, so a ledger
 * counts as missing or found with regard to just these.
 */
function* ledgerOf({ db, period }: Books, accounts: readonly string[]) {
  const found = yield* guncelTlMuavin(db, period.companyId, period.id, accounts);
  if (found.durum === 'eksik') return { muavin: null, neden: found.neden };
  const { ledger, spans } = found;
  const { id } = found.parti.batch;
  const etiket = `Muavin · ${etiketOf(found.parti)}`;
  return {
    muavin: {
      id,
      ledger,
      spans,
      etiket,
      kaynak: src('kayit', id, etiket, { table: 'ledger_batches' }),
    },
    neden: undefined,
  };
}

/** What a return tells of its own deduction: its result leaves what was deducted of the VAT that it reckons. */
function resultOf(totals: DeclarationTotals): Pick<BeyanTutari, 'yanindaMinor' | 'kalanDevirMinor'> {
  // A return without a computable result adds no keys at all, which lets the caller spread this
  // into its row without writing empty fields.
  const told = vatResultOf(totals);
  return told ? { kalanDevirMinor: told.leftMinor, yanindaMinor: told.besideMinor } : {};
}

/**
 * Makes one row for each mapped field of the given kind of return, all of them with the same month
 * label and source. `ay` is usually a month, but a quarterly withholding return passes its period
 * label here, and the ledger sums must then carry the same label to be matched.
 */
function declared(
  beyanTuru: BeyanTutari['beyanTuru'],
  name: string,
  ay: string,
  row: DeclarationRow,
  fisDamgasiMinor?: number,
): BeyanTutari[] {
  // The source is dated by the day of filing. If that isn't recorded, the local day of the last
  // change stands in for it.
  const kaynak = src('kayit', row.id, `${name} (${ay})`, {
    table: 'declarations',
    date: row.filedAt ?? localDateIso(new Date(row.updatedAt)),
  });
  const totals = storedTotals(row);
  // A total that the return doesn't state becomes null and not 0, so that "not written" stays
  // apart from "declared as nothing". The result of the return goes only on the deduction row,
  // since spreading `false` adds nothing to the others.
  return BEYAN_MUAVIN_ESLEMELERI.value
    .filter((esleme) => esleme.beyanTuru === beyanTuru)
    .map(({ alan }) => ({
      beyanTuru,
      ay,
      alan,
      tutarMinor: totals[alan] ?? null,
      ...(alan === 'indirilecekMinor' && resultOf(totals)),
      kalanMinor: beyanTuru === 'muhtasar' ? totals.odenecekMinor : undefined,
      fisDamgasiMinor,
      kaynak,
    }));
}

/**
 * Collects the filed returns first, then the ledger's monthly sums for the same accounts, and last
 * the corrections that explain a difference between the two: reversals, moves within an account,
 * VAT taken back and withheld VAT. Rows are matched by `ay` and `anaKod`, so each list built here
 * has to use the same labels. Without a ledger it falls back on monthly balances.
 */
export function* beyanMuavinVeri(books: Books): Steps<BeyanMuavinGirdisi> {
  const { db, period } = books;
  const { companyId } = period;
  const months = monthsOf({ from: period.startDate, to: period.endDate });
  const { aylar, ucAylik } = aylikKdv1(db, companyId, months);
  // All filed quarterly withholding returns of the company are read, also those outside this
  // period. Which of them can be compared is decided below.
  const quarterly = listDeclarations(db, { companyId, kinds: ['muhtasar'], statuses: ['verildi'] }).filter(
    ({ periodLabel }) => granularityOf(periodLabel) === 'ceyrek',
  );
  const ofQuarters = quarterly.flatMap(({ periodLabel }) => monthsOfPeriod(periodLabel));
  // Drafts are left out, so a month with only a draft counts as a month without a return.
  const withheld = new Map(
    months.flatMap((ay) => {
      // Beside its quarter's return a month's own one is for premiums.
      if (ofQuarters.includes(ay)) return [];
      const row = currentDeclaration(db, companyId, 'muhtasar', ay, { includeDraft: false });
      return row ? [[ay, row] as const] : [];
    }),
  );
  // Fiscal years tell which months the company existed in. For one that began in February, the
  // first quarter is reduced to February and March, and a period starting in February then holds
  // that quarter whole. The check on `own.length` is needed because `every` is true for an empty
  // list, which would let in a quarter that lies wholly before the company.
  const years = companyYears(db, companyId);
  // The months before a company began are no part of its first quarter.
  const quarters = quarterly
    .map((row) => ({ row, aylar: monthsOfPeriod(row.periodLabel).filter((ay) => isOfCompany(years, ay)) }))
    .filter(({ aylar: own }) => own.length && own.every((ay) => months.includes(ay)));
  // Months that a quarterly return covers although their quarter isn't wholly within the period.
  // In a period of January and February with a return for January to March, both months land here:
  // the declared sum can't be split, so they are only named in a note.
  const withheldByQuarter = months.filter(
    (ay) => ofQuarters.includes(ay) && !quarters.some((quarter) => quarter.aylar.includes(ay)),
  );
  const anaKodlar = BEYAN_MUAVIN_ESLEMELERI.value.map(({ anaKod }) => anaKod);
  const { muavin, neden } = yield* ledgerOf(books, anaKodlar);
  const dutiesOn = fixedDutiesOnSlips(db);
  // The fixed duty is looked up for the day of filing, or for the day the record was created if no
  // filing day is known. The first ten characters of the timestamp are its date.
  const ofWithholding = (ay: string, row: DeclarationRow) => {
    const [duty] = dutiesOn({ kind: 'muhtasar', otherTax: null }, row.filedAt ?? row.createdAt.slice(0, 10));
    return declared('muhtasar', 'Muhtasar beyanname', ay, row, duty);
  };
  // Quarterly returns stand beside the monthly ones under their period label. The ledger side gets
  // matching rows from `withQuarters` and `withThoseOfQuarters`.
  const beyanlar: BeyanTutari[] = [
    ...[...aylar].flatMap(([ay, { row }]) => declared('kdv1', 'KDV-1 beyannamesi', ay, row)),
    ...[...withheld].flatMap(([ay, row]) => ofWithholding(ay, row)),
    ...quarters.flatMap(({ row }) => ofWithholding(row.periodLabel, row)),
  ];
  // An empty list gives no note, so the calls below can spread the result without a condition of
  // their own.
  const note = (some: readonly string[], text: string) =>
    some.length ? [`${some.join(', ')} ${text}; bu aylar karşılaştırılmadı.`] : [];
  // Missing returns are noted only if at least one return of that kind was found. Otherwise a
  // company without any would get a note that lists its whole period. Months covered by a
  // quarterly return are kept out of the "no record" notes, as they have a note of their own or
  // are compared by quarter.
  const notlar = [
    ...note([...ucAylik.keys()].sort(), 'aylarının KDV-1 beyannamesi üç aylık verildiği için aya bölünemedi'),
    ...note(
      aylar.size + ucAylik.size ? months.filter((ay) => !aylar.has(ay) && !ucAylik.has(ay)) : [],
      'aylarında verilmiş KDV-1 beyannamesi kaydı yok',
    ),
    ...note(withheldByQuarter, 'aylarının muhtasar beyannamesi üç aylık verildiği için aya bölünemedi'),
    ...note(
      withheld.size ? months.filter((ay) => !withheld.has(ay) && !ofQuarters.includes(ay)) : [],
      'aylarında verilmiş muhtasar beyanname kaydı yok',
    ),
    ...note(
      [...withheld, ...quarters.map(({ row }) => [row.periodLabel, row] as const)].flatMap(([ay, row]) =>
        storedTotals(row).toplamMinor === undefined ? ay : [],
      ),
      'aylarının muhtasar beyannamesinde kesilen vergi yazılmamış',
    ),
    ...note(
      [...aylar].flatMap(([ay, { totals }]) =>
        totals.hesaplananMinor === undefined && totals.indirilecekMinor === undefined ? ay : [],
      ),
      'aylarının KDV-1 beyannamesinde hesaplanan ve indirilecek KDV yazılmamış, ödenecek KDV denetlenemedi',
    ),
  ];
  const beyanYokNedeni =
    ucAylik.size || withheldByQuarter.length
      ? 'Dönemin beyannameleri üç aylık verildiği için aylara bölünemedi; muavinle karşılaştırılamadı.'
      : undefined;
  // Includes the months of returns filed for longer than a month, which the lookup by a single
  // month below need not find.
  const withBuyersVat = listDeclarations(db, { companyId, kinds: ['kdv2'], statuses: ['verildi'] }).flatMap(
    ({ periodLabel }) => monthsOfPeriod(periodLabel),
  );
  // A month without a KDV-2 return but with another filed return is taken as declaring 0, marked
  // with `kayitYok`, so that VAT withheld in the ledger still shows up against it. If nothing at
  // all was filed for the month, or a longer KDV-2 return covers it, no row is made, because a
  // zero would be an unfounded claim there.
  const ofBuyers = months.flatMap((ay): BeyanTutari[] => {
    const row = currentDeclaration(db, companyId, 'kdv2', ay, { includeDraft: false });
    if (row) return declared('kdv2', 'KDV-2 beyannamesi', ay, row);
    const other = aylar.get(ay)?.row ?? withheld.get(ay);
    return other && !withBuyersVat.includes(ay)
      ? declared('kdv2', 'Ayın öbür beyannamesi', ay, other).map((beyan) => ({
          ...beyan,
          tutarMinor: 0,
          kayitYok: true,
        }))
      : [];
  });
  // Monthly balances are tried only if no ledger was found. What they give is returned as it is,
  // so nothing below this point applies to it.
  const balances = muavin ? null : booksOfBalances(db, companyId, [...beyanlar, ...ofBuyers]);
  if (balances) return balances;
  // Returns of the buyer's VAT are enough to go on, even if `beyanlar` is still empty: they join
  // it later, once the ledger proves to have an account for them.
  if (!muavin || !(beyanlar.length || ofBuyers.length))
    return { beyanlar, beyanYokNedeni, notlar, muavin: null, muavinYokNedeni: neden };
  const { ledger, spans } = muavin;
  // Of each upload only its first and last entry are known, so the months in which they lie count.
  const held = months.filter((ay) => spans.some((span) => meets(span, monthSpan(ay))));
  // Completes the deduction rows with the VAT carried into their month. The rows are changed in
  // place, and the later step that adds carried VAT from vouchers relies on these values being set
  // already.
  for (const beyan of beyanlar)
    if (beyan.alan === 'indirilecekMinor') {
      // An opening balance can be read from the ledger only if no earlier month of the period is
      // missing. For a return of 2024-03 in a period from 2024-01, both 2024-01 and 2024-02 must
      // be held. For 2024-01 itself the condition is met at once, as no month comes before it.
      // Labels in this form compare correctly as text.
      const isWhole = months.every((ay) => ay >= beyan.ay || held.includes(ay));
      Object.assign(beyan, yield* devralinanKdv(db, companyId, beyan.ay, ledger, isWhole));
    }
  // Two accounts beyond the mapped ones are read as well, so their totals are at hand for the
  // comparison although no declared field maps to them directly.
  const all = yield* muavinAylikToplamlariInSteps(db, ledger, [...anaKodlar, ERTELENEN_KDV, HAKEDISLER]);
  // `SORUMLU_KDV` is always listed, whether or not the ledger has sums for it. Its totals are put
  // together below from sub-accounts of the payable taxes.
  const hesaplar = [...muavinAnaHesaplari(db, ledger, anaKodlar), SORUMLU_KDV];
  const mizan = guncelMizan(db, companyId, period.id);
  // The trial balance names a branch's account with the tax that it holds.
  const taxes = mizan ? linesOfAccounts(db, mizan.id, [ODENECEK_VERGI]) : [];
  // Keyed by the posted form of the code so that it meets the codes of the ledger. Where the trial
  // balance has no name, the ledger's own name is used.
  const names = new Map(taxes.map((line) => [postedCode(line), line.accountName]));
  const ofTaxes = (yield* muavinHesapKodlariInSteps(db, ledger, ODENECEK_VERGI)).map(({ kod, ad }) => ({
    kod,
    ad: names.get(kod) ?? ad,
  }));
  // The sub-accounts are told apart by name only. An account without a name is tested as an empty
  // text.
  const withheldTax = ofTaxes.filter(({ ad }) => kesilenVergiHesabiMi(ad ?? '')).map(({ kod }) => kod);
  const ofWithheld = yield* muavinAylikHesapToplamlariInSteps(db, ledger, withheldTax);
  const withheldVat = ofTaxes.filter(({ ad }) => taxesNamedIn(ad ?? '').has('kdv2')).map(({ kod }) => kod);
  // Without an account of its own it can't be told from the company's other VAT.
  if (withheldVat.length) beyanlar.push(...ofBuyers);
  const ofWithheldVat = yield* muavinAylikHesapToplamlariInSteps(db, ledger, withheldVat);
  // The test is built from all names together and then applied to each, so whether an account
  // counts as duty can depend on its neighbours.
  const isDuty = withheldDutyAmong(ofTaxes.map(({ ad }) => ad ?? ''));
  const duties = ofTaxes.filter(({ ad }) => isDuty(ad ?? '')).map(({ kod }) => kod);
  const ofDuties = yield* muavinAylikHesapToplamlariInSteps(db, ledger, duties);
  /** The same sums with those of the quarters for which a return was filed. */
  const withQuarters = (sums: typeof ofWithheld) => [
    ...sums,
    ...quarters.map(({ row, aylar: own }) => {
      const sumOn = (yon: Yon) =>
        sums.reduce((sum, each) => (own.includes(each.ay) ? sum + tutarOf(each, yon) : sum), 0);
      return { ay: row.periodLabel, borcMinor: sumOn('borc'), alacakMinor: sumOn('alacak') };
    }),
  ];
  // The full total of the payable taxes is dropped and replaced by the sums of its withholding
  // accounts alone, since it also holds taxes that this return doesn't declare. Withheld VAT from
  // the same account goes under `SORUMLU_KDV`. Quarter rows are added only for the withholding
  // tax, the one kind that is compared by quarter here.
  const toplamlar = [
    ...all.filter(({ anaKod }) => anaKod !== ODENECEK_VERGI),
    ...withQuarters(ofWithheld).map((sums) => ({ ...sums, anaKod: ODENECEK_VERGI })),
    ...ofWithheldVat.map((sums) => ({ ...sums, anaKod: SORUMLU_KDV })),
  ];
  const tersKayitlar: { ay: string; anaKod: string; tutarMinor: number }[] = [];
  const aktarilan: typeof tersKayitlar = [];
  // Decides between two ways of finding corrections. With a journal, its vouchers are read.
  // Without one, or without a trial balance, the same facts are derived from the ledger's entries.
  // The branches below exclude each other so that nothing is taken into account twice.
  const journalId = mizan && heldBooks(mizan)?.journalId;
  const { hesaplananKdv, indirilecekKdv } = TURET_HESAPLAR.value;
  const backInFile: ((typeof tersKayitlar)[number] & { voucher: string })[] = [];
  // Each VAT account is read with its own normal side: calculated VAT grows in credit, deductible
  // VAT in debit. The voucher is kept for the loop below and removed before the rows are returned.
  if (!journalId)
    for (const [anaKod, yon] of [
      [hesaplananKdv, 'alacak'],
      [indirilecekKdv, 'borc'],
    ] as const)
      for (const taken of yield* vatTakenBackInSteps(db, ledger, anaKod, yon))
        backInFile.push({ ...taken, anaKod });
  // The payable taxes and `SORUMLU_KDV` are searched through their chosen sub-accounts, the others
  // through the main account. The rows are still filed under the mapped main code, as the totals
  // are.
  for (const { anaKod, yon } of BEYAN_MUAVIN_ESLEMELERI.value) {
    const kodlar = anaKod === ODENECEK_VERGI ? withheldTax : anaKod === SORUMLU_KDV ? withheldVat : [anaKod];
    const found = yield* muavinTersKayitlariInSteps(db, ledger, kodlar, yon);
    tersKayitlar.push(...found.map(({ ay, tutarMinor }) => ({ ay, anaKod, tutarMinor })));
    // A program's vouchers tell what of VAT was moved with what was taken back.
    if (journalId && (anaKod === hesaplananKdv || anaKod === indirilecekKdv)) continue;
    // Vouchers already recognised as taking VAT back are handed to the search for moves, limited
    // to those of the same account, so that the two findings can be kept apart.
    const back = new Set(backInFile.flatMap((row) => (row.anaKod === anaKod ? row.voucher : [])));
    const moved = yield* movedWithinInSteps(db, ledger, kodlar, yon, back);
    aktarilan.push(...moved.map((row) => ({ ...row, anaKod })));
  }
  // Tax given back and tax taken over by a voucher both join the reversals, after those found by
  // side. Only accounts recognised as withholding count, so a voucher on another payable tax
  // leaves this comparison alone.
  const givenBack = yield* withheldTaxGivenBackInSteps(db, ledger, withheldTax);
  tersKayitlar.push(...givenBack.map((row) => ({ ...row, anaKod: ODENECEK_VERGI })));
  for (const { month, accountCode, creditTotal } of taxesTakenOver(db, journalId))
    if (withheldTax.includes(accountCode))
      tersKayitlar.push({ ay: month, anaKod: ODENECEK_VERGI, tutarMinor: decimalToMinor(creditTotal) });
  // Keeps each monthly row and adds a copy under the label of its quarter. Unlike `withQuarters`
  // it doesn't sum: two reversals of 100 and 50 within a quarter become two quarter rows, to be
  // added up by whoever reads them. Only the withholding account has quarters.
  const withThoseOfQuarters = (some: typeof tersKayitlar) => [
    ...some,
    ...quarters.flatMap(({ row, aylar: own }) =>
      some.flatMap((back) =>
        back.anaKod === ODENECEK_VERGI && own.includes(back.ay) ? { ...back, ay: row.periodLabel } : [],
      ),
    ),
  ];
  // Adds to what was carried in only where an exact amount is known. A null must stay null: adding
  // to it would turn "unknown" into a figure that looks complete.
  for (const { month, minor } of journalId ? carriedVatTakenOver(db, journalId) : []) {
    const deducted = beyanlar.find(({ ay, alan }) => ay === month && alan === 'indirilecekMinor');
    if (typeof deducted?.devralinanMinor === 'number') deducted.devralinanMinor += minor;
  }
  const nettedWith = mizan && vatNettedWith(db, mizan);
  // Needs both the journal and the accounts VAT was netted with. If either is lacking the list
  // stays empty, and only the rows found in the ledger file, if there are any, are used.
  const back = journalId && nettedWith ? takenBack(db, journalId, nettedWith) : [];
  // Codes are reduced to their main account, because the totals are compared at that level.
  const geriAlinanKdv = back.map(({ month, accountCode, creditTotal, isReturned }) => ({
    ay: month,
    anaKod: anaHesapKodu(accountCode),
    tutarMinor: decimalToMinor(creditTotal),
    iadeMi: isReturned,
  }));
  // Without vouchers a cancelled invoice may be declared as a returned one: its VAT is deducted then.
  geriAlinanKdv.push(...backInFile.map(({ voucher: _, ...row }) => ({ ...row, iadeMi: true })));
  const devralanAylar = yield* monthsTakingOverInSteps(
    db,
    ledger,
    TURET_HESAPLAR.value.devredenKdv,
    indirilecekKdv,
  );
  const iadesiBelirsizAylar = journalId && nettedWith ? monthsHidingTakenBack(db, journalId, nettedWith) : [];
  const tevkifEdilenKdv = yield* muavinAylikHesapToplamlariInSteps(db, ledger, nettedWith?.withheld ?? []);
  const ofSales = yield* muavinHesapKodlariInSteps(db, ledger, hesaplananKdv);
  // Folding the characters first lets the pattern match however the name is written, in capitals
  // or with Turkish letters.
  const named = ofSales.filter(({ ad }) => /tevkif/.test(foldChars(ad ?? ''))).map(({ kod }) => kod);
  // What the seller himself owes of such sales is credited first.
  const onBothSides = yield* debitedFirstInSteps(db, ledger, named);
  // Read from the invoices' entries only without a journal. If at least one month has a debit
  // there, this way is used for the whole ledger and the one by account names is left out.
  const byInvoices = journalId ? [] : yield* withheldOnBothSidesInSteps(db, ledger);
  const isInvoiced = byInvoices.some(({ borcMinor }) => borcMinor);
  const ikiYanliTevkifat = isInvoiced
    ? []
    : yield* muavinAylikHesapToplamlariInSteps(db, ledger, onBothSides);
  // Takes off the credit of calculated VAT what stood on both sides. With a credit of 1,000, 90
  // debited and 90 credited, 820 remains. The rows in `toplamlar` are changed in place, so this
  // must happen once only and before they are returned.
  for (const row of isInvoiced ? toplamlar : []) {
    const apart = byInvoices.find(({ ay }) => row.anaKod === hesaplananKdv && ay === row.ay);
    if (apart) row.alacakMinor -= apart.borcMinor + apart.alacakMinor;
  }
  const kesilenVergiAyri = withheldTax.length > 0;
  const damgaIcinde = damgaIcindeMi(ofTaxes.map(({ ad }) => ad ?? ''));
  // A quarter is listed as held only if the ledger holds each of its months. With one of them
  // missing, its sum would be too low and would pass for a difference.
  return {
    beyanlar,
    notlar,
    muavin: {
      ...muavin,
      aylar: [
        ...held,
        ...quarters
          .filter((quarter) => quarter.aylar.every((ay) => held.includes(ay)))
          .map(({ row }) => row.periodLabel),
      ],
      toplamlar,
      tersKayitlar: withThoseOfQuarters(tersKayitlar),
      aktarilan: withThoseOfQuarters(
        // What buyers withheld is off already, and with it all that stood on both sides.
        aktarilan.filter(({ anaKod }) => !isInvoiced || anaKod !== hesaplananKdv),
      ),
      geriAlinanKdv,
      devralanAylar,
      iadesiBelirsizAylar,
      tevkifEdilenKdv,
      ikiYanliTevkifat,
      hesaplar,
      kesilenVergiAyri,
      damgaVergisi: withQuarters(ofDuties),
      damgaIcinde,
    },
  };
}

/**
 * By the filed return or the saved calculation, else by what account 190 began the month with in a whole ledger. One without
 * an opening voucher tells by what the month took out of the account that it held at least as much.
 */
function* devralinanKdv(
  db: Db,
  companyId: string,
  ay: string,
  ledger: Ledger,
  isWhole: boolean,
): Steps<Pick<BeyanTutari, 'devralinanMinor' | 'enAzDevralinanMinor'>> {
  // A carried amount with a defect noted on it isn't used, and the search goes on in the ledger.
  const known = oncekiKdvDevri(db, companyId, ay, { asFiled: true });
  if (known && !known.kusur) return { devralinanMinor: decimalToMinor(known.devreden) };
  const { devredenKdv } = TURET_HESAPLAR.value;
  // VAT that was asked back no longer carries over to the next month, so its sub-accounts are
  // passed to both ledger queries to be told apart.
  const askedBack = (yield* muavinHesapKodlariInSteps(db, ledger, devredenKdv))
    .filter(({ kod, ad }) => isAskedBack({ accountCode: kod, accountName: ad ?? '' }))
    .map(({ kod }) => kod);
  // Compared with null and not by truth, since an opening balance of 0 is a full answer: nothing
  // was carried in.
  const opening = isWhole ? yield* muavinDevirInSteps(db, ledger, devredenKdv, `${ay}-01`, askedBack) : null;
  if (opening !== null) return { devralinanMinor: opening };
  // Here only a lower bound is known. The explicit null beside it tells the reader that the exact
  // amount is open.
  const enAzDevralinanMinor = yield* muavinAzalanInSteps(db, ledger, devredenKdv, ay, askedBack);
  return { devralinanMinor: null, enAzDevralinanMinor };
}

/** An end that isn't known narrows nothing. */
const latest = (date: string, ...others: (string | null | undefined)[]) =>
  others.reduce<string>((a, b) => (b && b > a ? b : a), date);
/**
 * The mirror of `latest`. Both compare ISO dates as text, which gives the order of the days.
 */
const earliest = (date: string, ...others: (string | null | undefined)[]) =>
  others.reduce<string>((a, b) => (b && b < a ? b : a), date);

/** Whether one of the two accounts stands under the other, or both are the same. */
const overlap = (a: string, b: string) =>
  `${canonicalCode(a)}.`.startsWith(`${canonicalCode(b)}.`) ||
  `${canonicalCode(b)}.`.startsWith(`${canonicalCode(a)}.`);

/** Those that lie in it from their first to their last day. */
const wholeMonthsIn = (days: HeldDays): HeldDays[] =>
  monthsOf(days)
    .map(monthSpan)
    .filter(({ from, to }) => days.from <= from && to <= days.to);

const asDays = ({ from, to }: HeldDays): Days => ({ startDate: from, endDate: to });

/** Each upload is taken to hold the months in which its first and last entry lie, unless two of them share a month. */
function daysWithoutLedger(spans: readonly HeldDays[]): Days[] {
  const left: Days[] = [];
  let last: string | undefined;
  // Sorted by first day, so that a gap can be found by looking at the furthest day reached so far.
  for (const { from, to } of spans.toSorted((a, b) => a.from.localeCompare(b.from))) {
    if (last && last < from) {
      // With one upload ending on 2024-01-30 and the next beginning on 2024-04-02, the days
      // between run from 01-31 to 04-01. Only February and March lie whole in them and count as
      // missing. If both dates are in one month, say the 10th and the 20th, the 11th to the 19th
      // count, unless `follow` finds that the second upload continues the first.
      const between = { from: addDays(last, 1), to: addDays(from, -1) };
      const isWithinMonth = monthOf(last) === monthOf(from);
      if (!isWithinMonth) left.push(...wholeMonthsIn(between).map(asDays));
      else if (!follow(last, from)) left.push(asDays(between));
    }
    // Keeps the furthest end. An upload that lies within an earlier one must not pull it back, or
    // days already held would be reported as missing.
    if (!last || last < to) last = to;
  }
  return left;
}

/**
 * The days between an account's statements on which something moved that none of them holds: the later one then opens
 * with another balance than the earlier one closed with. Where a balance isn't known, a whole month without a statement
 * is taken for such days.
 */
function daysWithoutStatement(statements: readonly BankStatementRow[]): Days[] {
  let latest: BankStatementRow | undefined;
  const left: Days[] = [];
  // Nothing is sorted here, so the statements have to come in order of their days and belong to a
  // single account.
  for (const statement of statements) {
    const { periodStart, periodEnd, openingMinor } = statement;
    if (latest?.periodEnd && periodStart && latest.periodEnd < periodStart) {
      // For statements that adjoin, such as one ending on 31 January and one starting on 1
      // February, this span ends before it begins. The test of `from` against `to` below then
      // drops it.
      const between = { from: addDays(latest.periodEnd, 1), to: addDays(periodStart, -1) };
      // If the earlier statement closed with 10,000 on 31 January and the next opens on 5 February
      // with 10,000, nothing moved and no gap is reported. If it opens with 9,000, the 1st to the
      // 4th of February are missing.
      const isTold = latest.closingMinor !== null && openingMinor !== null;
      if (!isTold) left.push(...wholeMonthsIn(between).map(asDays));
      else if (latest.closingMinor !== openingMinor && between.from <= between.to) left.push(asDays(between));
    }
    // A statement that ends before the one kept is passed over. One without an end replaces it,
    // and no gap is then looked for until a later statement with an end has taken its place.
    if (!latest?.periodEnd || !periodEnd || latest.periodEnd <= periodEnd) latest = statement;
  }
  return left;
}

/** With those that were closed since. */
const accountsHeldIn = (db: Db, { companyId, startDate, endDate }: FiscalPeriodRow) =>
  listBankAccounts(db, { companyIds: [companyId], statuses: ['aktif', 'kapali'] }).filter((account) =>
    meets(closableSpan(account), { from: startDate, to: endDate }),
  );

/** The accounts whose statements are compared, an archived one's too, and those that may still get some. */
export function accountsToMap(db: Db, period: FiscalPeriodRow): BankAccountRow[] {
  const { companyId, startDate: from, endDate: to } = period;
  const held = new Set(accountsHeldIn(db, period).map(({ id }) => id));
  // Statements bring in accounts that the selection by status and dates leaves out.
  for (const { bankAccountId } of listStatementsTouching(db, companyId, { from, to }))
    held.add(bankAccountId);
  // Each account carries the ledger code that applied on the first day of the period, the same day
  // by which `ekstre102Veri` looks up its codes.
  return listBankAccounts(db, { companyIds: [companyId] })
    .filter(({ id }) => held.has(id))
    .map((account) => ({ ...account, ledgerCode: ledgerCodeOn(account, from) }));
}

/**
 * For each bank account with statements, finds the days covered by the period, the statements and
 * the ledger alike, then sums both sides over these days without the known gaps. Both sums must
 * use the same range and the same missing days, or entries that only one side holds would appear
 * as differences.
 */
export function* ekstre102Veri(books: Books): Steps<Ekstre102Girdisi> {
  const { db, period } = books;
  const { muavin, neden: noLedger } = yield* ledgerOf(books, ['102']);
  const statements = listStatementsTouching(db, period.companyId, {
    from: period.startDate,
    to: period.endDate,
  });
  const accounts = accountsHeldIn(db, period);
  const spans = muavin?.spans ?? [];
  // Worked out once, as gaps in the ledger concern all accounts equally.
  const withoutLedger = daysWithoutLedger(spans);
  // Without a ledger both ends are undefined and leave the range as the statements give it.
  const [firstEntry] = spans.map(({ from }) => from).sort();
  const lastEntry = spans
    .map(({ to }) => to)
    .sort()
    .at(-1);
  const hesaplar: EkstreHesabi[] = [];
  for (const summary of ekstreHesapOzetleri(db, period.companyId, {
    baslangic: period.startDate,
    bitis: period.endDate,
  })) {
    const account = findById({ db }, bankAccounts, summary.bankAccountId);
    if (!account) continue;
    const { id, label, ibanLast4, currency } = account;
    const ledgerCode = ledgerCodeOn(account, period.startDate);
    // For the year 2024 with statements from 02-01 to 11-30 and ledger entries from 01-03 to
    // 10-28, the range is 02-01 to 10-28.
    const range = {
      baslangic: latest(period.startDate, summary.baslangic, firstEntry),
      bitis: earliest(period.endDate, summary.bitis, lastEntry),
    };
    // If the statements and the ledger share no day, the ends come out reversed. The account is
    // still listed, with no ledger sums and with the reason that the ranges don't meet.
    const kapsam = range.baslangic <= range.bitis ? range : null;
    // What no upload holds would pass for a difference of the books.
    const eksikGunler = [
      ...daysWithoutStatement(statements.filter(({ bankAccountId }) => bankAccountId === id)),
      ...withoutLedger,
    ].filter(({ startDate, endDate }) => startDate <= range.bitis && endDate >= range.baslangic);
    // The row count is taken out here because it goes under another name, while the two flows are
    // spread into the result unchanged.
    const { satir, ...flows } = kapsam
      ? ekstreSatirToplami(db, id, kapsam, eksikGunler)
      : { satir: 0, girisMinor: 0, cikisMinor: 0 };
    hesaplar.push({
      ...flows,
      bankAccountId: id,
      etiket: ibanLast4 ? `${label} (…${ibanLast4})` : label,
      paraBirimi: currency,
      ledgerKodu: ledgerCode,
      ortakEsleme: accounts.some((other) => {
        // Codes overlap when equal or when one is the parent of the other, such as 102.01 and
        // 102.01.003, whose entries would be counted for both accounts. The dot that `overlap`
        // appends keeps 102.1 from matching 102.10. An account isn't compared with itself, and one
        // without a code overlaps nothing.
        const otherCode = other.id === id ? null : ledgerCodeOn(other, period.startDate);
        return otherCode && ledgerCode && overlap(otherCode, ledgerCode);
      }),
      kapsam,
      eksikGunler,
      ekstreSatir: satir,
      ekstreKaynak: src('kayit', id, `Banka ekstresi · ${label}`, { table: 'bank_statements' }),
      muavin:
        kapsam && muavin && ledgerCode && hasLedgerEntries(db, muavin.ledger, [ledgerCode])
          ? {
              ...(yield* muavinHesapToplamiInSteps(db, muavin.ledger, ledgerCode, kapsam, eksikGunler)),
              kaynak: src('kayit', `${muavin.id}:${ledgerCode}`, `Muavin · ${ledgerCode}`, {
                table: 'ledger_entries',
              }),
            }
          : null,
      neden: kapsam ? noLedger : ARALIK_KESISMIYOR,
    });
    // Hands control back after each account, so a long list doesn't run in one go.
    yield;
  }
  return { hesaplar, muavinEtiketi: muavin?.etiket ?? null };
}

type Reconciled = Omit<EfaturaListesi, 'sonuc'> & { sonuc: MutabakatSonucu };

/**
 * Reconciles each active invoice list that touches the period with the ledger and adds the
 * ledger's totals for the same days. Lists whose invoices a later upload also contains are
 * returned apart in `replaced`, and those that fail are only named in the notes.
 */
export function* efaturaVeri(
  books: Books,
): Steps<Omit<EfaturaMuavinGirdisi, 'dosyalar'> & { dosyalar: Reconciled[]; replaced: MutabakatSonucu[] }> {
  const { db, period } = books;
  const { companyId, id: periodId, startDate: baslangic, endDate: bitis } = period;
  const none = (bosNeden?: string) => ({ dosyalar: [], replaced: [], muavinEtiketi: null, bosNeden });
  const all = listReconciliationFiles(db, { companyId, statuses: ['aktif'] });
  // No list at all is the plain empty case and gets no reason, unlike lists that exist but lie
  // outside the period.
  if (!all.length) return none();
  // An unknown end falls back on the period's own boundary, so a list without dates counts as
  // touching it.
  const lists = all.filter(
    ({ periodStart, periodEnd }) => (periodStart ?? bitis) <= bitis && (periodEnd ?? baslangic) >= baslangic,
  );
  if (!lists.length)
    return none(`Kayıtlı e-Fatura listelerinin hiçbirinde ${period.label} dönemine ait fatura yok.`);
  const anaKodlar = EFATURA_TOPLAM_ESLEMELERI.value.flatMap(({ anaKodlar }) => anaKodlar);
  // The prefixes and the mapped accounts may name the same code, and the set keeps it from being
  // read twice.
  const codes = [...new Set([...Object.values(EFATURA_MUAVIN_ONEKI), ...anaKodlar])];
  const { muavin, neden } = yield* ledgerOf(books, codes);
  if (!muavin) return none(neden);
  const muavinHesaplari = muavinAnaHesaplari(db, muavin.ledger, codes);
  const { indirilecekKdv } = TURET_HESAPLAR.value;
  // Deductible VAT taken back matters for sales lists, so the ledger isn't searched if all lists
  // are of purchases.
  const returned = lists.some(({ kind }) => kind !== 'efatura_alis')
    ? yield* vatTakenBackInSteps(db, muavin.ledger, indirilecekKdv, 'borc')
    : [];
  const dosyalar: Reconciled[] = [];
  const replaced: MutabakatSonucu[] = [];
  const notlar: string[] = [];
  for (const { id: dosyaId, kind, fileName } of lists) {
    const yon = kind === 'efatura_alis' ? 'alis' : 'satis';
    try {
      const request = {
        companyId,
        periodId,
        dosyaId,
        muavinBatchId: null,
        hesapOneki: EFATURA_MUAVIN_ONEKI[yon],
        baslangic,
        bitis,
        beyanMatrahMinor: null,
      };
      const { sonuc, isReplaced, ...booked } = yield* listeyiEslestir(
        { db, assertCompanyAccess: () => {} },
        request,
      );
      // Skipping the list here keeps its invoices from being compared twice. The note says why it
      // is absent.
      if (isReplaced) {
        replaced.push(sonuc);
        notlar.push(`${fileName} karşılaştırılmadı: faturalarını sonra yüklenen bir liste de içeriyor.`);
        continue;
      }
      // `sonuc` also serves as the date range, so the totals cover the days that were actually
      // reconciled and not the whole period.
      const muavinToplamlari = yield* muavinAnaHesapToplamlariInSteps(db, muavin.ledger, codes, sonuc);
      // VAT taken back is known by month only, so both end months count in full: a result from
      // 2024-02-10 to 2024-03-05 takes all of February and March.
      dosyalar.push({
        yon,
        sonuc,
        ...booked,
        returnedMinor: returned.reduce(
          (sum, { ay, tutarMinor }) =>
            monthOf(sonuc.baslangic) <= ay && ay <= monthOf(sonuc.bitis) ? sum + tutarMinor : sum,
          0,
        ),
        muavinToplamlari,
        muavinHesaplari,
        muavinKaynak: muavin.kaynak,
      });
    } catch (error) {
      // A list that can't be reconciled is named, and the others are still compared.
      if (!(error instanceof ZvError)) throw error;
      notlar.push(`${fileName} karşılaştırılamadı: ${error.message}`);
    }
  }
  // The first note doubles as the reason for an empty result. It is set even if some lists were
  // compared, so it tells nothing about emptiness by itself.
  return { dosyalar, replaced, notlar, muavinEtiketi: muavin.etiket, bosNeden: notlar[0] };
}
