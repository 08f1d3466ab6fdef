import { monthOf } from '../../../dates/months.ts';
import { currencyOfHeading, FOREIGN, namedCurrency } from '../../../kur/heading-currency.ts';
import { currencyOfTitle } from '../../../kur/title-currency.ts';
import { D, ZERO } from '../../../money/decimal.ts';
import { decimalToMinor, sumMinor } from '../../../money/minor.ts';
import { normalizeImportText, readNumber } from '../../../sheets/list-cells.ts';
import { listsOfOwners } from '../../../sheets/list-owners.ts';
import { namesTotal, totalDoubts } from '../../../sheets/list-total.ts';
import { type Cell, cellText, type Row } from '../../../sheets/sheet.ts';
import { statedUnit } from '../../../sheets/stated-unit.ts';
import { isVatOf } from '../../../sheets/vat-rates.ts';
import { FOLDED_MONTH_NAMES } from '../../../text/dates.ts';
import { formatInteger, formatMoneyMinor } from '../../../text/display.ts';
import { sameParty } from '../../../text/party-key.ts';
import { dearOfStrangers } from '../dear-purchases.ts';
import {
  BOOK_ENTRY_KIND_DEFS,
  BOOK_ENTRY_KINDS,
  type BookEntryKind,
  PURCHASE_KINDS,
  SALES_KINDS,
  SPENDING_KINDS,
} from '../entries.ts';
import {
  areRents,
  isLoansInterest,
  isTenantsOwn,
  mayBeOwnersRent,
  tellsBusiness,
} from '../landlords-costs.ts';
import { namesLargerVehicle } from '../larger-vehicles.ts';
import { namesDues } from '../ordinary-words.ts';
import { ownerReader } from '../owners-money.ts';
import { namesFifth, paysWithheldTax } from '../self-employed.ts';
import {
  homeReader,
  isHomeOffice,
  isPaidForCustomer,
  isPaidOutOfAdvance,
  isSpentAtHome,
  mayBeClients,
  mayBeUncounted,
  namesRunningCost,
  possibleAssets,
  uncountedEntry,
} from '../uncounted.ts';
import { entriesOfOtherSide } from './both-sides.ts';
import { hasBalance, isOfAccount, isOfMoney, unsignedCosts } from './carried-rows.ts';
import { kindNamed } from './cells.ts';
import { chargedTwice } from './charged-twice.ts';
import { CAME, isPartlyCollected, isUntold, laterInstalments, paidAndOwed } from './collection.ts';
import { columnQuestion, countedColumns } from './column-questions.ts';
import type { BookImportMapping } from './columns.ts';
import { countedAs } from './counted-as.ts';
import { partingColumn } from './direction.ts';
import { disallowedReader } from './disallowed-parts.ts';
import { discountsIn } from './discounts.ts';
import { isLeftOut, placeOf, whetherToTake, withPlaces } from './doubts.ts';
import { OWED_DUES } from './dues-owed.ts';
import { contentOf, findRepeatedOfList } from './duplicates.ts';
import { partsReader } from './entry-parts.ts';
import { OWN_RENT } from './equations.ts';
import { feesPaidLaterDoubt } from './fees-paid-later.ts';
import { foreignColumns, otherwiseConverted } from './foreign-amounts.ts';
import { guestTaxReader } from './guest-tax.ts';
import {
  type ImportedEntry,
  type ImportedRows,
  type ImportRules,
  NOTHING_IMPORTED,
} from './imported-rows.ts';
import { areJobs } from './job-parts.ts';
import { chargesWithVat, keptBackIn } from './kept-back.ts';
import { detectBookImportLayout, holdsVat } from './layout.ts';
import { leftOutAgain, paidAgain, paymentsLeftOutAgain, refusableIn } from './left-out-before.ts';
import {
  type BookList,
  bookListOf,
  isOfCosts,
  isVatWithin as isVatWithinOf,
  namedColumns,
} from './list/book-list.ts';
import { ratedRows, sidedColumns } from './list/tax-sides.ts';
import { type ListReading, readingOf } from './list-reading.ts';
import { mistypedTotals } from './mistyped-totals.ts';
import { monthTold } from './month-told.ts';
import { openOrders, voucherSales } from './not-yet-sold.ts';
import { movedPlace } from './own-cash.ts';
import { otherListAt } from './own-tables.ts';
import { paidInGross } from './paid-in-gross.ts';
import { type CountedInvoice, paidInvoices, proceedsOfSales, untaxedSales } from './paid-invoices.ts';
import { EMPLOYERS_SHARE, mayBeEmployersPart } from './payroll.ts';
import { salesOfRates, salesOfRatesAlone } from './rate-sales.ts';
import { namesOfSome, type Remark, sumAndNames, sumOfAll } from './remarks/remark.ts';
import { rentNamer } from './rents-let.ts';
import { cancellationOf, disputeReader } from './row-meaning.ts';
import { hasNetBeside, paidBesides, paidBeyond, rowsWithOtherTotal } from './row-totals.ts';
import { readRows } from './rows/read-rows.ts';
import { sortedRows } from './rows/sorted-rows.ts';
import { instalmentsIn, paidOnWhole, rowsOfWholeDocuments, toldTwice } from './same-amounts.ts';
import { kindOfTitle } from './sections.ts';
import { otherSigns, withPlainSigns } from './signs.ts';
import { isPartlyBack } from './sold-orders.ts';
import { payoutIn } from './taken-off.ts';
import { TAX_OF_REST } from './tax-of-rest.ts';
import { withTaxRows } from './tax-rows.ts';
import { commissionDoubt, othersSharesIn, toldColumns } from './told-columns.ts';
import { keptOfCards, type ListedEntry, namesOfAll, paidByLists, payrollIn, toldAlike } from './two-lists.ts';
import { unaccountedColumns } from './unaccounted.ts';
import {
  areRowsNumbered,
  type BookedName,
  bookedReader,
  EARNED_UNTAXED,
  hasPaper,
  isSoldForOthers,
  movedEntries,
  unclearEntries,
} from './unclear-entries.ts';
import { unreadDebts, unreadPayments } from './unread-payments.ts';
import { unreadVats, vatDoubts } from './vat-headings.ts';
import { OF_FIRM } from './vat-of-rates.ts';
import { whoseNamer } from './whose-rows.ts';
import { isAdded, WITHOUT_VAT } from './wide-columns.ts';

/** Of a list's rows: its column tells whose list it is, or who sold, and not who had the money. */
const NAMED_THROUGHOUT = 0.75;

/** A few receipts without VAT leave most of the sales taxed. */
const MOST_NAMED = 5;
const MOST_TAXED = 1.5;

const OF_LAWYER = /\b(?:muvekkil|vekalet|avukat)/;

const VEHICLE_TAX = /\bmtv\b|\bmotorlu tasitlar vergisi/;

/** As what a row is judged whose kind was chosen for the whole list. */
const MONEY_OF: Readonly<Record<BookEntryKind, BookEntryKind>> = {
  emtia_satis: 'gelir',
  gelir: 'gelir',
  emtia_alis: 'gider',
  gider: 'gider',
  demirbas: 'gider',
  kkeg: 'kkeg',
};

const NO_AMOUNT = 'Tutar boş.';
/** The rows below the headings as entries; one with anything unreadable is left out and named. */
export function parseBookImportRows(sheetRows: readonly Row[], given: ImportRules): ImportedRows {
  const list = bookListOf(sheetRows, given);
  const { rows, below, headings, mapping, beside, isByKinds, sections, tenant, holdRatesVat } = list;
  const { kinds: ofKinds } = list;
  const { isPaidOn, isOwed, monthOwed, above: dayAbove } = list.days;
  const { isRateOfIncome } = list.taxes;
  const { rated, ofCosts } = ratedRows(list);
  const sides = sidedColumns(ofKinds);
  const { amount = -1, expenseAmount = -1, vatRate = -1 } = mapping;
  const isOnPayment = list.livesOfDues || list.bookType === 'serbest_meslek';
  const isVatWithin = (kind: BookEntryKind) => isVatWithinOf(list, kind);
  const rules = list;
  const read0 = readRows(list);
  const { unreadable } = read0;
  const returned = new Set(read0.returned);
  const sorted = sortedRows(list, read0);
  const { uncounted, maybeSums: unnamed } = sorted;
  const result: ImportedRows = {
    ...NOTHING_IMPORTED,
    entries: sorted.entries,
    skipped: [...sorted.skipped],
    cancelled: read0.cancelled,
    paidSince: read0.paidSince,
    ofOtherPeriods: read0.ofOtherPeriods,
    warnings: [],
    doubts: [],
    ofRows: [],
    questions: [],
    unclear: [],
    assumptions: assumptionsOf(rules, isPaidOn),
  };
  const ask = (...question: Parameters<typeof columnQuestion>) =>
    result.questions.push(columnQuestion(...question));
  const leftOutAt = new Set(given.leftOut);
  const isTaken = (entry: ImportedEntry) => !isLeftOut(entry, leftOutAt);
  const askedOfRows: string[] = [];
  const askWhether = (...[entries, tell]: Parameters<typeof whetherToTake<ImportedEntry>>) => {
    askedOfRows.push(...whetherToTake(entries, tell).map(({ text }) => text));
    result.ofRows.push(...whetherToTake(entries.filter(isTaken), tell));
  };
  const say = (remarks: readonly Remark[]) => {
    for (const remark of remarks)
      if (remark.as === 'whether') askWhether(remark.entries, remark.tell);
      else if (remark.as === 'question') result.questions.push(remark.question);
      else result[`${remark.as}s`].push(remark.text);
  };
  const named = (columns: readonly number[]) => namedColumns(list, columns);
  const currency = currencyOfTitle(rows.slice(0, rules.headerRow));
  if (currency && ![amount, expenseAmount].some((at) => currencyOfHeading(cellText(headings[at])) === 'TRY'))
    result.doubts.push(
      `Dosyanın başlığına göre tutarlar ${currency} cinsinden; defter lirayla tutulur. Öyleyse listeyi TL tutarlarıyla alıp yeniden seçin.`,
    );
  if (list.taxes.isToldTaxed)
    result.assumptions.push('Gelir sütununun ardındaki stopaj gelirden kesilmiş sayıldı.');
  if (headings.includes(EMPLOYERS_SHARE))
    result.assumptions.push(
      'SGK primlerinin yalnız işveren payı ayrıca gider sayıldı; işçi payı brüt ücretin içindedir.',
    );
  say(sorted.remarks);
  result.moved = uncounted.flatMap((entry) =>
    uncountedEntry(entry.description, { ...entry, bookType: rules.bookType }) === 'aktarma'
      ? movedPlace(entry)
      : [],
  );
  const isOfDues = ({ kind, description }: ImportedEntry) =>
    rules.livesOfDues === true && kind === 'gelir' && namesDues(normalizeImportText(description));
  const invoices = (rules.invoices ?? []).filter(({ vatMinor }) => vatMinor > 0);
  // Former imports wrote the same rows with fewer words, and such a list may come again.
  const asInBook = (named: ImportedEntry, ...former: readonly ImportedEntry[]) =>
    rules.written?.has(contentOf(named)) === false
      ? (former.find((entry) => rules.written?.has(contentOf(entry))) ?? named)
      : named;
  const namerOfRent = rentNamer(rows, rules.headerRow, rules.mapping);
  const nameRent = (entry: ImportedEntry) => {
    const named = rules.livesOfDues ? entry : namerOfRent(entry);
    return asInBook(named, { ...named, description: named.description.replace(/· \p{L}+ (?=\d+$)/u, '· ') });
  };
  const isAccount = isOfAccount(rows, rules.headerRow, rules.mapping);
  const signedList = { mapping: rules.mapping, headings, isAccount, all: result.entries };
  const withSigns = (some: readonly ImportedEntry[]) =>
    withPlainSigns(some, signedList, (rowNo) => returned.has(rowNo));
  const namerOfWhose = whoseNamer(rows, rules.headerRow, rules.mapping, ofKinds);
  const nameWhose = (entry: ImportedEntry) => asInBook(namerOfWhose(entry), entry, ...withoutParty(entry));
  const bookedAs = (entry: ImportedEntry) => contentOf(nameWhose(entry));
  const asBooked = withSigns(result.entries.map(nameRent)).map(nameWhose);
  const ofTrade = asBooked.filter((entry) => !isOfDues(entry));
  const paid = paidInvoices(ofTrade, invoices, rules.bookType === 'serbest_meslek', isOfMoney(headings));
  const listed = rules.listed ?? [];
  const known = new Set(findRepeatedOfList(asBooked, listed).flatMap((document) => document.known));
  const readParts = partsReader(rows, rules.headerRow);
  // A worker's whole cost is no payment of last month's.
  const isPayroll = (entry: ImportedEntry) => payrollIn(readParts(entry)).size > 0;
  const ofLists = paidByLists<ListedEntry>(
    asBooked.filter((entry) => !known.has(entry) && !isPayroll(entry)),
    listed,
    rules.livesOfDues,
    rules.ofSameList,
  );
  const thoseOf = (isOne: (entry: ImportedEntry) => boolean) =>
    new Set(result.entries.filter((_, at) => asBooked[at] && isOne(asBooked[at])));
  const ofSameList = new Set<unknown>(rules.ofSameList);
  const ofOtherLists = listed.filter((entry) => !ofSameList.has(entry));
  const certain = toldAlike(rules.livesOfDues ? ofLists.rows : [], ofOtherLists);
  const isPayment = (entry: ImportedEntry) => paid.payments.has(entry) || certain.has(entry);
  const payments = thoseOf(isPayment);
  const sumsPaid = new Set(Array.from(ofLists.rows, ({ amountMinor }) => amountMinor));
  const mayPay = (entry: ImportedEntry) =>
    paid.perhaps.has(entry) && !(paid.bySum.has(entry) && sumsPaid.has(entry.amountMinor));
  const perhaps = asBooked.filter((entry) => !isPayment(entry) && (ofLists.rows.has(entry) || mayPay(entry)));
  const asked = new Set(perhaps);
  const maybePayments = thoseOf((entry) => asked.has(entry));
  result.entries = result.entries.filter((entry) => !payments.has(entry));
  result.settled = [...paid.documents.values()].flat().flatMap(({ entries }) => entries.map(contentOf));
  for (const { rowNo, description, amountMinor } of payments)
    result.skipped.push({
      rowNo,
      reason: `${description} (${formatMoneyMinor(amountMinor)}): ${certain.size ? 'aidatı ya da faturası' : 'faturası'} sayıldı; ödemesi ya da tahsilatı yeniden gider ya da gelir değildir.`,
    });
  const isOfFees = rules.bookType === 'serbest_meslek';
  if (isOfFees) result.doubts.push(...feesPaidLaterDoubt(paid, [...invoices, ...ofTrade]));
  const isRentOfYearBefore = (entry: ImportedEntry) =>
    SALES_KINDS.includes(entry.kind) &&
    /\bkira/.test(normalizeImportText(entry.description)) &&
    (monthTold(entry) ?? rules.startDate) < monthOf(rules.startDate);
  const ofSum = Map.groupBy(perhaps, ({ kind, amountMinor }) => `${kind} ${amountMinor}`);
  // Of two alike only one may have been paid for what the other list has once.
  const exact = [...ofSum.values()].flatMap((alike) =>
    alike.filter(
      (entry) =>
        alike.length === 1 &&
        (ofLists.proven.has(entry) || paid.exact.has(entry)) &&
        !isRentOfYearBefore(entry),
    ),
  );
  const wages = perhaps.filter((entry) => ofLists.ofPayroll.has(entry));
  const doubles = [...new Set([...exact, ...wages, ...proceedsOfSales(asBooked, invoices)])];
  const paidOnceMore = paidAgain(doubles, rules.refused ?? []).filter(isTaken);
  for (const entry of paidOnceMore) leftOutAt.add(placeOf(entry));
  if (paidOnceMore.length) result.assumptions.push(paymentsLeftOutAgain(paidOnceMore));
  const paying = perhaps.filter(isTaken);
  const lateRents = paying.filter(isRentOfYearBefore);
  if (lateRents.length)
    result.doubts.push(
      `${formatInteger(lateRents.length)} kira önceki yılın defterinde de duruyor görünüyor, ama parası bu yıl gelmiş (toplam ${formatMoneyMinor(sumMinor(lateRents.map(({ amountMinor }) => amountMinor)))}): ${namesOfAll(lateRents)}. Kira alındığı yılın geliridir (GVK md. 72): önceki yılın Kayıtlar sekmesinde iptal edin, yoksa iki yılda da sayılır.`,
    );
  result.payments = paying.filter((entry) => !lateRents.includes(entry));
  result.alike = result.payments.flatMap((entry) => {
    const other = ofLists.alike.get(entry);
    return other ? { place: placeOf(entry), called: namesOfAll([other]) } : [];
  });
  const keptMinor = keptOfCards<ListedEntry>(asBooked, ofOtherLists);
  if (keptMinor)
    result.warnings.push(
      `Kartla gelen para satışlarından ${formatMoneyMinor(keptMinor)} eksik: bankanın kestiği komisyon gibi görünüyor ve hiçbir kayıtta yok. Satışlar tam yazıldığı için bu tutarı Kayıtlar sekmesinde gider olarak ekleyin.`,
    );
  const keptBeside = asBooked.filter((entry) => ofLists.kept.has(entry));
  result.keptBeside = keptBeside.map(placeOf);
  if (keptBeside.length)
    result.assumptions.push(
      `Tutarı başka bir listedekiyle aynı olan ${formatInteger(keptBeside.length)} kayıt yine ayrıca sayıldı; önceki aylarda ikisini de tuttunuz: ${namesOfAll(keptBeside)}.`,
    );
  result.ofPayments = isOfFees
    ? ' Makbuzdan sonra gelen paranın tahsil gününü Kayıtlar sekmesinde o makbuza girin; gün makbuzun bütün gelirini taşır. Para yalnız bir kısmıysa makbuzu iptal edip her kısmı kendi tahsil günüyle ayrı kayıt olarak ekleyin.'
    : '';
  const inGross = paidInGross(
    result.entries.filter((entry) => !maybePayments.has(entry)),
    rules.invoices ?? [],
    rules.withdrawn,
  );
  const openInGross = [...inGross].filter((entry) => !rules.replaced?.has(bookedAs(entry)));
  askWhether(
    openInGross,
    (some) =>
      `${formatInteger(some.length)} kayıt, brüt yazılmış bir kiranın ya da ücretin neti, avansı ya da stopajı olabilir ${sumAndNames(some)}. Brüt tutar bunları kapsar; içinde başka vergi de varsa onu Kayıtlar sekmesinde ayrıca ekleyin.`,
  );
  askWhether(
    toldTwice(result.entries)
      .flat()
      .filter(({ rowNo }) => !unnamed.includes(rowNo)),
    (some) =>
      `${formatInteger(some.length)} kayıt, aynı ayın ve aynı kişinin öbür kayıtlarının toplamına eşit ${sumAndNames(some)}. Fişlerin faturası ya da Z raporlarının dökümü gibi aynı para olabilir, iki kez sayılır.`,
  );
  const untaxed = untaxedSales(
    result.entries.filter((entry) => !maybePayments.has(entry)),
    invoices,
  );
  result.mayPaySales = untaxed !== null;
  if (untaxed)
    askWhether(
      untaxed.sold,
      (some) =>
        `Defterde aynı ayların KDV’li satışları var (KDV dahil ${formatMoneyMinor(untaxed.bookedMinor)}); bu listedeki ${formatInteger(some.length)} gelirde KDV yok (toplam ${sumOfAll(some)}). Başka satışlarsa KDV’sini gösteren listeyi yükleyin. POS, banka ya da kasa hareketleri o satışların tahsilatı olabilir, iki kez sayılır.`,
    );
  const disputeOf = disputeReader(headings, rules.mapping);
  const stateOf = ({ rowNo }: ImportedEntry) => disputeOf(rows[rowNo - 1] ?? []);
  askWhether(
    result.entries.filter((entry) => stateOf(entry) !== null),
    (some) =>
      `${formatInteger(some.length)} belge ya da iş durumuna göre geçerli olmayabilir, ama sayıldı (toplam ${sumOfAll(some)}): ${[...new Set(some.map((entry) => `“${stateOf(entry)}”`))].slice(0, MOST_NAMED).join(', ')}. Belge geçersiz ya da iş yapılmamış olabilir.`,
  );
  const [owedSome, undated] = [true, false].map((isOpen) =>
    result.entries.filter(
      ({ rowNo }) =>
        !cellText(rows[rowNo - 1]?.[rules.mapping.date ?? -1]) &&
        (isOpen ? monthOwed(rows[rowNo - 1] ?? []) : !isOwed(rows[rowNo - 1] ?? []) && dayAbove(rowNo - 1)),
    ),
  ) as [ImportedEntry[], ImportedEntry[]];
  if (owedSome.length)
    result.assumptions.push(
      `${formatInteger(owedSome.length)} gelirin tahsil günü boş: ayının tahsil edilmemiş geliri sayıldı.`,
    );
  if (undated.length)
    result.assumptions.push(
      `${formatInteger(undated.length)} kaydın günü yazmıyor; üstündeki satırın günü sayıldı.`,
    );
  // An association's surplus bears no tax unless it has a business, which sells with VAT.
  const paysTax =
    !rules.livesOfDues ||
    result.entries.some(({ kind, vatMinor }) => SALES_KINDS.includes(kind) && vatMinor !== 0);
  const notDeductible = result.entries.filter(({ kind }) => paysTax && kind === 'kkeg');
  if (notDeductible.length)
    result.assumptions.push(
      `${formatInteger(notDeductible.length)} kayıt kanunen kabul edilmeyen giderdir (toplam ${formatMoneyMinor(sumMinor(notDeductible.map(({ amountMinor }) => amountMinor)))}): kârı azaltmaz, KDV’si indirilmez.`,
    );
  const ofVehicles = result.entries.filter(
    ({ kind, description, amountMinor }) =>
      paysTax &&
      kind === 'gider' &&
      VEHICLE_TAX.test(normalizeImportText(description)) &&
      !namesLargerVehicle(description) &&
      // Of what is in the book its summary tells.
      !rules.booked?.some(
        (one) => one.amountMinor === amountMinor && VEHICLE_TAX.test(normalizeImportText(one.description)),
      ),
  );
  if (ofVehicles.length)
    result.assumptions.push(
      `MTV gider sayıldı (toplam ${formatMoneyMinor(sumMinor(ofVehicles.map(({ amountMinor }) => amountMinor)))}). Otomobil ve motosikletinki kârı azaltmaz (MTVK md. 14): öyleyse kaydı Kayıtlar sekmesinde iptal edip “${BOOK_ENTRY_KIND_DEFS.kkeg.label}” türüyle yeniden ekleyin.`,
    );
  // What a row's columns come to has the VAT that was taken out of it.
  const wholeOf = ({ kind, amountMinor, vatMinor }: ImportedEntry) =>
    amountMinor + (isVatWithin(kind) ? vatMinor : 0);
  const partsOf = (entry: ImportedEntry, whole = entry) => readParts(entry, wholeOf(whole));
  const odd = result.entries.filter((entry) => partsOf(entry).some(hasOddVat)).length;
  const sentence = `${formatInteger(odd)} satırda KDV tutarı, tutar ile KDV oranının çarpımına uymuyor.`;
  const withheldBy = result.entries.filter(
    ({ rowNo, vatMinor, vatWithheldMinor }) =>
      vatMinor && !vatWithheldMinor && rows[rowNo - 1]?.some(isWithholdingInvoice),
  );
  if (withheldBy.length)
    result.warnings.push(
      `${formatInteger(withheldBy.length)} faturanın türü tevkifat, ama tevkif edilen KDV dosyada okunamadı; 0 alınır. Tutarı ya da oranı gösteren sütunlu listeyi yükleyin.`,
    );
  const feesWhoseCell = (fits: (cell: Cell) => boolean) =>
    rules.bookType === 'serbest_meslek'
      ? result.entries.filter(
          ({ rowNo, kind }) =>
            kind === 'gelir' && fits(rows[rowNo - 1]?.[rules.mapping.collected ?? -1] ?? null),
        )
      : [];
  const untold = feesWhoseCell(isUntold).filter(({ collected }) => !collected);
  if (untold.length)
    result.warnings.push(
      `${formatInteger(untold.length)} gelirin tahsil edildiği yazmıyor (“${cellText(rows[(untold[0]?.rowNo ?? 0) - 1]?.[rules.mapping.collected ?? -1])}”); tahsil edilmemiş sayılır.`,
    );
  const partly = feesWhoseCell(isPartlyCollected);
  if (partly.length)
    result.warnings.push(
      `${formatInteger(partly.length)} gelirin bir kısmı tahsil edilmiş, ama ne kadarı dosyada yazmıyor; tamamı tahsil edilmemiş sayılır. Tahsil edilen tutarı gösteren sütunlu listeyi yükleyin ya da kaydı iki parça olarak girin.`,
    );
  const fees = new Set(feesWhoseCell(() => true).map(({ rowNo }) => rowNo));
  const later = laterInstalments(rows, rules.headerRow, rules.mapping).filter((rowNo) => fees.has(rowNo));
  askWhether(
    result.entries.filter(({ rowNo, kind }) => kind === 'gelir' && later.includes(rowNo)),
    (some) =>
      `${formatInteger(some.length)} kayıtta (ilki ${formatInteger(some[0]?.rowNo ?? 0)}. satır) ödenen ile kalan bedelden az: bir kısmı daha önce ödenmiş olabilir. Bedel daha önceki bir satırda ya da listede de yazılıysa geliri ve KDV’si yeniden sayılır; gelen taksiti Kayıtlar sekmesinde işleyin.`,
  );
  const unmarked = unmarkedFees(result.entries, rows, rules);
  if (unmarked.length && rules.bookType === 'serbest_meslek')
    result.warnings.push(
      `Tahsil sütunu boş; ${formatInteger(unmarked.length)} gelir tahsil edilmiş sayılır. Tahsil edilmeyenlerin tahsil gününü Kayıtlar sekmesinde silin.`,
    );
  const rents = unmarked.filter(({ rowNo }) => cellText(rows[rowNo - 1]?.[tenant]));
  if (rents.length && rules.bookType === 'isletme' && !rules.naceCode && !rules.livesOfDues)
    ask(
      'Ödeme günü sütunu boş; kiralar alınmış sayıldı (toplam {toplam}).',
      named([rules.mapping.collectedOn ?? rules.mapping.collected ?? -1]),
      'Kira alındığı yılın geliridir (GVK md. 72): henüz ödenmeyenleri ekledikten sonra Kayıtlar sekmesinde iptal edin.',
      formatMoneyMinor(sumMinor(rents.map(({ amountMinor }) => amountMinor))),
    );
  const ofRest = result.entries.filter(
    ({ withholdingMinor }) => withholdingMinor && headings[rules.mapping.withholding ?? -1] === TAX_OF_REST,
  );
  const isSurelyTax =
    /\bbrut\b/.test(normalizeImportText(headings[amount])) ||
    ofRest.every(({ counterparty }) => OF_FIRM.test(normalizeImportText(counterparty)));
  if (ofRest.length && isSurelyTax)
    result.assumptions.push('Tutarların ödenmeyen beşte biri, ödeyenin kestiği stopaj sayıldı.');
  else if (ofRest.length)
    ask(
      'Tutarların ödenmeyen beşte biri (toplam {toplam}: {sütunlar}), ödeyenin kestiği stopaj sayıldı.',
      [{ heading: cellText(rules.given?.[rules.headerRow]?.[amount]) || cellText(headings[amount]) }],
      'Henüz ödenmeyen borçsa listeye borcu gösteren “Kalan” sütununu ekleyip dosyayı yeniden seçin.',
      formatMoneyMinor(sumMinor(ofRest.map(({ withholdingMinor }) => withholdingMinor))),
    );
  // Without a column of rates an entry may hold several.
  const hasRates = rules.mapping.vatRate !== undefined;
  const areMostOdd = odd * 2 > result.entries.filter(({ vatMinor }) => vatMinor).length;
  if (hasRates && areMostOdd)
    result.doubts.push(`${sentence} Tutar sütunu KDV dahil ya da yanlış eşlenmiş olabilir.`);
  else if (odd && !areMostOdd) result.warnings.push(sentence);
  const isWithVat = [rules.mapping.amount, rules.mapping.expenseAmount].some((column) =>
    holdsVat(headings[column ?? -1] ?? null),
  );
  const isProvenWithVat =
    (!hasRates && hasAmountsWithVat(result.entries)) ||
    (!holdRatesVat && hasNetBeside(rows, rules.headerRow, result.entries));
  if (isProvenWithVat)
    result.doubts.push(
      `Tutar sütunu KDV dahil görünüyor; KDV hariç tutarın sütununu seçin. Dosyada yoksa ${isWithVat ? '“KDV Oranı” sütunu ekleyip' : 'başlığına “KDV dahil” yazıp'} dosyayı yeniden seçin.`,
    );
  // Simple taxation has no VAT of its own: what was paid is the cost.
  else if (isWithVat && rules.bookType !== 'basit_usul')
    ask(
      'Tutar sütunu KDV dahil görünüyor: {sütunlar}.',
      named([amount, expenseAmount].filter((column) => holdsVat(headings[column] ?? null))),
      'KDV hariç tutarın sütununu seçin. Dosyada yoksa “KDV Oranı” sütunu ekleyip dosyayı yeniden seçin.',
    );
  const ofRates = result.entries.filter(({ vatMinor }) => vatMinor);
  const ratedColumns = isByKinds
    ? ofKinds.filter((one) => !isAdded(one) && ofRates.some(({ kind }) => !one.kind || one.kind === kind))
    : named([amount, ...(ofCosts.length && !isRateOfIncome ? [expenseAmount] : [])]);
  if (holdRatesVat === null && ofRates.length)
    ask(
      'Tutarların yanında yalnız KDV oranı var; KDV içlerinde mi üstlerinde mi, listeden anlaşılmıyor: üstlerine eklendi (toplam {toplam}: {sütunlar}).',
      ratedColumns,
      'İçlerindeyse sütunun başlığına “KDV dahil” yazıp dosyayı yeniden seçin.',
      formatMoneyMinor(sumMinor(ofRates.map(({ vatMinor }) => vatMinor))),
    );
  if (holdRatesVat && ofRates.length)
    result.assumptions.push(
      'KDV, tutarların içinde sayıldı. Üstündeyse tutarın başlığını “Matrah” yapıp dosyayı yeniden seçin.',
    );
  const mayHoldVat = isWithVat || isProvenWithVat ? null : openVat(rows, rules, result.entries);
  if (mayHoldVat)
    ask(
      'Satışların KDV’si (toplam {toplam}: {sütunlar}) tutarlarının içinde mi üstünde mi, listeden anlaşılmıyor: üstünde sayıldı.',
      named([rules.mapping.vat ?? -1]),
      'İçindeyse tutarın başlığına “KDV dahil” yazıp dosyayı yeniden seçin.',
      formatMoneyMinor(sumMinor(mayHoldVat.map(({ vatMinor }) => vatMinor))),
    );
  if (countsGoods(list))
    ask(
      'Liste bir stok listesine benziyor: giriş ve çıkış mal miktarı olabilir.',
      named([amount, expenseAmount]),
      'Para değilse içe aktarmayın; dönem sonu emtiası dönem özeti girişine yazılır.',
    );
  const mayBeForeign = isByKinds ? ofKinds.filter(({ heading }) => namedCurrency(heading) === FOREIGN) : [];
  if (mayBeForeign.length)
    ask(
      'Döviz tutarı olabilecek sütunlar lira sayıldı: {sütunlar}.',
      mayBeForeign,
      'Lira değillerse sütununu silip dosyayı yeniden seçin.',
    );
  const told = toldColumns(rows, rules.headerRow, rules.mapping, ofKinds, rules.defaultKind, rules);
  const passedOn = paidOnWhole(result.entries);
  const ofOthers = passedOn ? null : commissionDoubt(rows, rules.headerRow, rules.mapping, ofKinds);
  result.doubts.push(...told.doubts);
  result.questions.push(...told.questions, ...(ofOthers ? [ofOthers] : []));
  const parting = partingColumn(rows, rules.headerRow, rules.mapping);
  if (parting)
    ask(
      `“{sütunlar}” sütunu satırları ikiye ayırıyor (${parting.letters}), ama hepsi aynı türden sayıldı.`,
      [parting],
      `Bir bölümü öteki taraftansa hücrelerine “Gelir” ve “Gider” yazıp dosyayı yeniden seçin.`,
    );
  const withEntries = new Set(result.entries.map(({ rowNo }) => rowNo - 1));
  const foreign = foreignColumns(headings, below).filter(
    (column) =>
      !Object.values(rules.mapping).includes(column) &&
      rows.some((row, at) => withEntries.has(at) && readNumber(row[column] ?? null).value?.gt(0)),
  );
  if (foreign.length)
    ask(
      'Başka para birimindeki tutarlar okunmadı: {sütunlar}.',
      named(foreign),
      'TL tutarlarda yoklarsa TL karşılıklarını ekleyip dosyayı yeniden seçin.',
    );
  const converted = otherwiseConverted(
    rows,
    rules.headerRow,
    result.entries,
    rules.bookType === 'serbest_meslek',
  );
  if (converted)
    result.doubts.push(
      `Döviz tutarları “${converted.rate}” ile ${formatMoneyMinor(converted.convertedMinor)} eder, ama listedeki lira sayıldı (${formatMoneyMinor(converted.readMinor)}). Lira başka bir günün kuruyla ya da masraf düşülerek yazıldıysa doğru tutarı yazıp dosyayı yeniden seçin.`,
    );
  // An adviser's own fees are listed by his clients.
  const books = listsOfOwners(rows, rules.headerRow, isOfFees ? null : CLIENT);
  for (const { name, has } of books)
    askWhether(
      result.entries.filter(({ rowNo }) => has(rowNo - 1)),
      (some) =>
        `Sayfada birden çok mükellefin ya da işletmenin listesi var: ${formatInteger(some.length)} kayıt “${name}” için (toplam ${sumOfAll(some)}). Bu defterin olmayabilir.`,
    );
  const other = otherListAt(rows, rules.headerRow, rules.mapping);
  if (other !== undefined)
    result.doubts.push(
      `${formatInteger(other + 1)}. satırda sütunları farklı başka bir liste var; satırları okunmadı ya da yanlış okundu. Onu ayrı dosya ya da sayfa olarak yükleyin.`,
    );
  const paidMore = paidBeyond(rows, rules.headerRow, result.entries);
  if (paidMore)
    ask(
      '“{sütunlar}” sütunu her satırda okunan tutardan fazla: işin bedeli başka bir sütunda olabilir.',
      [{ heading: paidMore }],
      'Öyleyse “Tutar” için onu seçin.',
    );
  // These books count money when it comes.
  const countsPaid = rules.livesOfDues || rules.bookType === 'serbest_meslek';
  const came = headings.findIndex((heading) => CAME.test(normalizeImportText(heading)));
  // A tenant may pay last month's rent, too.
  const cameMinor = below.reduce(
    (sum, row) =>
      sum + (row.some(namesTotal) ? 0 : (readNumber(row[came] ?? null).value?.toNumber() ?? 0) * 100),
    0,
  );
  const isSettled =
    Math.round(cameMinor) === result.entries.reduce((sum, { amountMinor }) => sum + amountMinor, 0);
  const ofTenants = tenant < 0 || came < 0 || isSettled ? undefined : came;
  const paidIn = countsPaid ? mapping.collected : ofTenants;
  const besides =
    !paidMore && mapping.collected !== undefined && paidIn !== undefined
      ? paidBesides(rows, rules.headerRow, paidIn, result.entries)
      : [];
  const besidesMinor = formatMoneyMinor(sumMinor(besides.map(({ moreMinor }) => moreMinor)));
  const payers = new Set(result.entries.flatMap(({ kind, rowNo }) => (kind === 'gelir' ? rowNo : [])));
  // Nobody has booked a flat's old debt. Where most have paid more, their column may add up the year.
  const isAllPaid = rules.livesOfDues === true && besides.length * 2 < payers.size;
  const paidHeading = cellText((given.given ?? rows)[rules.headerRow]?.[paidIn ?? -1]);
  if (besides.length && isAllPaid)
    result.assumptions.push(
      `${formatInteger(besides.length)} satırda (ilki ${formatInteger(besides[0]?.rowNo ?? 0)}. satır) istenenden fazla para gelmiş (“${paidHeading}”); fazlası da (${besidesMinor}) gelir sayıldı.`,
    );
  else if (besides.length)
    result.doubts.push(
      `${formatInteger(besides.length)} satırda (ilki ${formatInteger(besides[0]?.rowNo ?? 0)}. satır) istenenden fazla para gelmiş (“${paidHeading}”); fazlası (${besidesMinor}) sayılmadı. Eski bir borcun ya da gelecek ayların parasıysa Kayıtlar sekmesinde gelir olarak ekleyin; borcu defterde duruyorsa tahsil gününü girin.`,
    );
  // What a flat still owes is in the total that it was asked for.
  const isAskedFor = rules.livesOfDues && headings.includes(OWED_DUES);
  const otherTotals = isAskedFor ? [] : rowsWithOtherTotal(rows, rules.headerRow, result.entries, isByKinds);
  const missing = headings.findIndex(
    (heading, column) =>
      otherTotals.length > 0 &&
      cellText(heading) &&
      !Object.values(rules.mapping).includes(column) &&
      !rowsWithOtherTotal(rows, rules.headerRow, result.entries, isByKinds, column).length,
  );
  if (otherTotals.length)
    result.doubts.push(
      `${formatInteger(otherTotals.length)} satırda (ilki ${formatInteger(otherTotals[0] ?? 0)}. satır) “Toplam” sütunu okunan tutarları tutmuyor: ${missing < 0 ? 'bir sütun okunmamış ya da iki kez sayılmış olabilir.' : `“${cellText(headings[missing])}” sayılmadı. Başlığına gelirse “geliri”, giderse “gideri”, KDV’siz satış ya da alışsa “KDV’siz” ekleyip dosyayı yeniden seçin.`}`,
    );
  const texts = new Map(result.entries.map((entry) => [entry, normalizeImportText(entry.description)]));
  const textOf = (entry: ImportedEntry) => texts.get(entry) ?? '';
  const plain = withSigns(result.entries);
  // Money that was moved has neither a tax nor a document; a bank and a cash book number their own rows.
  const areNumbered =
    isAccount ||
    areRowsNumbered(result.entries) ||
    plain.some(({ kind }, at) => kind !== result.entries[at]?.kind);
  const typeOf = ({ rowNo }: ImportedEntry) =>
    cellText(rows[rowNo - 1]?.[rules.mapping.documentType ?? -1] ?? null);
  // Whoever chooses "Emtia satışı" for a whole list says nothing of the loan among its rows: that is money that came.
  const isChosen = ({ kind, rowNo }: ImportedEntry) =>
    kind === rules.defaultKind &&
    !sections.kindAt(rowNo - 1) &&
    !kindNamed(rows[rowNo - 1]?.[rules.mapping.kind ?? -1] ?? null);
  const asMoney = new Map(
    result.entries.map((entry, at) => {
      const { kind } = plain[at] ?? entry;
      const side = isChosen(entry) ? MONEY_OF[kind] : kind;
      return [entry, side === entry.kind ? entry : { ...entry, kind: side }];
    }),
  );
  const moneyOf = (entry: ImportedEntry) => asMoney.get(entry) ?? entry;
  const isReceived = (entry: ImportedEntry) => moneyOf(entry).kind === 'gelir';
  const isPaidOut = (entry: ImportedEntry) => moneyOf(entry).kind === 'gider';
  const lowersOthers = ({ rowNo, amountMinor, description }: ImportedEntry) =>
    amountMinor < 0 && (returned.has(rowNo) || LOWERING.test(normalizeImportText(description)));
  // What only a minus tells to have been paid nobody has called a purchase.
  const isOnlyBought = plain.every(
    (entry, at) =>
      PURCHASE_KINDS.includes(entry.kind) &&
      entry.kind === result.entries[at]?.kind &&
      (entry.amountMinor > 0 || lowersOthers(entry)),
  );
  // Among nothing but purchases a supplier's name tells enough.
  const isToldByChoice = (entry: ImportedEntry) =>
    moneyOf(entry) !== entry && (isOnlyBought || lowersOthers(entry));
  const unproven = result.entries.filter(
    (entry) =>
      (isReceived(entry) || isPaidOut(entry)) &&
      !entry.vatMinor &&
      !entry.withholdingMinor &&
      (!entry.documentNo || areNumbered) &&
      !hasPaper(entry, typeOf(entry)),
  );
  const moved = new Set(movedEntries(unproven.filter((entry) => !isOfDues(entry)).map(moneyOf)));
  const hasNoPaper = new Set(unproven);
  const ofClients = uncounted.flatMap(({ kind, description, counterparty }) =>
    kind === 'gelir' && uncountedEntry(description, { kind, bookType: rules.bookType }) === 'muvekkil'
      ? `${description} ${counterparty ?? ''}`
      : [],
  );
  const isOfRents =
    rules.bookType === 'isletme' && !rules.livesOfDues && areRents(result.entries.map(nameRent));
  const isOfHomesLoan = ({ kind, description, entryDate }: ImportedEntry) =>
    isOfRents && kind === 'gider' && isLoansInterest(description, entryDate, false);
  const taxRows = new Set(
    rules.livesOfDues
      ? []
      : withTaxRows(result.entries.map(nameRent), rules.bookType).rows.map(({ rowNo }) => rowNo),
  );
  const sales = result.entries.filter(({ kind }) => SALES_KINDS.includes(kind));
  const isOfHome = homeReader(result.entries);
  const isAtHome = (entry: ImportedEntry) =>
    !isHomeOffice(textOf(entry), rules.bookType) &&
    ((isPaidOut(entry) && isSpentAtHome(textOf(entry))) ||
      (PURCHASE_KINDS.includes(entry.kind) && isOfHome(textOf(entry))));
  const isLawyer =
    rules.bookType === 'serbest_meslek' &&
    (rules.naceCode
      ? /^69\.?1/.test(rules.naceCode)
      : [...headings.map(normalizeImportText), ...texts.values()].some((text) => OF_LAWYER.test(text)));
  const isUnsure = (entry: ImportedEntry) =>
    moved.has(moneyOf(entry)) ||
    isAtHome(entry) ||
    (isLawyer && hasNoPaper.has(entry) && mayBeClients(textOf(entry), moneyOf(entry).kind)) ||
    (!isHomeOffice(textOf(entry), rules.bookType) &&
      // A bank's receipt has a number, too, but no VAT.
      (((hasNoPaper.has(entry) || (isPaidOut(entry) && !entry.vatMinor)) &&
        mayBeUncounted(textOf(entry), moneyOf(entry).kind)) ||
        (isPaidOut(entry) &&
          !entry.vatMinor &&
          (isPaidForCustomer(textOf(entry), [...result.entries, ...(rules.invoices ?? [])]) ||
            isPaidOutOfAdvance(`${entry.description} ${entry.counterparty ?? ''}`, ofClients)))));
  const unsure = result.entries.filter(
    (entry) =>
      !inGross.has(entry) &&
      !isOfHomesLoan(entry) &&
      !taxRows.has(entry.rowNo) &&
      isUnsure(entry) &&
      !rules.written?.has(bookedAs(entry)),
  );
  // The whole price of the work may stand in the list, too, unless the rest of it does.
  const isRestTold = result.entries.some((entry) => REST.test(textOf(entry)));
  result.advances =
    rules.bookType === 'serbest_meslek' || rules.livesOfDues || isRestTold
      ? []
      : unproven.filter(
          (entry) => isReceived(entry) && ADVANCE.test(textOf(entry)) && !unsure.includes(entry),
        );
  const taxed = sales.filter(({ vatMinor }) => vatMinor > 0);
  const isAdvance = (entry: ImportedEntry) => result.advances.includes(entry);
  const earned = sales.filter((entry) => !isAdvance(entry));
  const isOfRent = earned.length > 0 && earned.every((entry) => /\bkira/.test(textOf(entry)));
  // Months of nothing but "Gelir" and "Gider" have said all they know.
  const isDescribed = (['description', 'expenseCategory'] as const).some(
    (field) => rules.mapping[field] !== undefined,
  );
  // Its column tells what it was for, and the others that all of them are income.
  const isBeside = ({ kind }: ImportedEntry) => beside !== null && SPENDING_KINDS.includes(kind);
  const isOwner = ownerReader(rules.ownedTitle ?? '');
  const ownRows = result.entries.filter(({ counterparty }) => isOwner(counterparty));
  const isLandlord =
    rules.bookType === 'isletme' &&
    !rules.livesOfDues &&
    !tellsBusiness(rules.naceCode ?? null) &&
    ![...result.entries, ...(rules.invoices ?? [])].some(({ vatMinor }) => vatMinor) &&
    (!!rules.naceCode ||
      isOfRents ||
      (!sales.length && areRents((rules.booked ?? []).map((entry) => ({ ...entry, vatMinor: 0 })))));
  const isBookedBefore = bookedReader(rules.booked ?? []);
  askWhether(
    isLandlord || (isOfRents && !tellsBusiness(rules.naceCode ?? null)) || rules.livesOfDues || untaxed
      ? []
      : result.entries.filter(
          (entry) =>
            isReceived(entry) &&
            !entry.vatMinor &&
            !entry.withholdingMinor &&
            !maybePayments.has(entry) &&
            mayBeOwnersRent(textOf(entry), rules.naceCode ?? null) &&
            !isBookedBefore(entry),
        ),
    (some) =>
      `${formatInteger(some.length)} kira bu işin geliri sayıldı ${sumAndNames(some)}. Kendi evinizin ya da dükkânınızın kirası ticari kazanç değildir, ayrı beyan edilir (GVK md. 70).`,
  );
  // His own list has what he deducts; his account has all that he pays.
  const isLandlordsAccount =
    isLandlord &&
    !isOfCosts(headings[expenseAmount] ?? null) &&
    (hasBalance(headings) || plain.some(({ kind }, at) => kind !== result.entries[at]?.kind));
  // "Alışveriş" beside a payment is how his bank calls it: who lets homes buys no goods to sell.
  const isBought = ({ kind }: ImportedEntry) => isLandlordsAccount && kind === 'emtia_alis';
  const unclear =
    isDescribed && !isByKinds && !areJobs(headings, rules.mapping)
      ? unclearEntries(
          (isLandlordsAccount
            ? result.entries.filter((entry) => hasNoPaper.has(entry) || isPaidOut(entry) || isBought(entry))
            : unproven
          ).flatMap((entry) =>
            isUnsure(entry) ||
            maybePayments.has(entry) ||
            inGross.has(entry) ||
            isOfHomesLoan(entry) ||
            taxRows.has(entry.rowNo) ||
            isBeside(entry) ||
            isAdvance(entry) ||
            isToldByChoice(entry)
              ? []
              : {
                  ...(plain[result.entries.indexOf(entry)] ?? entry),
                  kind: isBought(entry) ? 'gider' : moneyOf(entry).kind,
                },
          ),
          ({ rowNo }) =>
            cellText(rows[rowNo - 1]?.[rules.mapping.expenseCategory ?? rules.mapping.incomeCategory ?? -1]),
          // A supplier's invoice tells what its other rows are.
          bookedReader([
            ...(rules.booked ?? []),
            ...(isLandlordsAccount ? [] : result.entries.filter((entry) => !hasNoPaper.has(entry))),
          ]),
          rules.livesOfDues ? 'dues' : isLandlordsAccount ? 'landlordsAccount' : isOfRent ? 'rents' : null,
          taxed.length > 0 &&
            taxed.length * MOST_TAXED >=
              taxed.length +
                unproven.filter((entry) => isReceived(entry) && !EARNED_UNTAXED.test(textOf(entry))).length,
          ownRows.length >= result.entries.length * NAMED_THROUGHOUT ? undefined : isOwner,
        )
      : [];
  const refusable = refusableIn(
    [
      // Whatever else a card's statement may pay, its words were reason enough.
      ...unsure.map((entry) => ({
        ...(plain[result.entries.indexOf(entry)] ?? entry),
        kind: moneyOf(entry).kind,
      })),
      ...unclear.flatMap(({ entries }) => entries),
    ],
    [...(rules.invoices ?? []), ...ofOtherLists],
  );
  const refusedNames = (rules.refused ?? []).filter(({ isPayment }) => !isPayment);
  const refusedAgain = refusable.filter(bookedReader(refusedNames)).filter(isTaken);
  for (const entry of refusedAgain) leftOutAt.add(placeOf(entry));
  if (refusedAgain.length) result.assumptions.push(leftOutAgain(refusedAgain));
  const isRefused = (entry: ImportedEntry) => !isTaken(entry);
  result.refused = {
    names: [
      ...refusable.filter(isRefused),
      ...doubles.filter(isRefused).map((entry) => ({ ...entry, isPayment: true })),
    ],
    byItself: refusedAgain.length + paidOnceMore.length,
  };
  result.unclear.push(
    ...unclear.flatMap(({ entries, tell }) => whetherToTake(entries.filter(isTaken), tell)),
  );
  result.unsure = unsure.map((entry) => plain[result.entries.indexOf(entry)] ?? entry);
  const unit = statedUnit(rows.slice(0, rules.headerRow + 1));
  if (unit)
    result.doubts.push(
      `Dosyadaki tutarlar ${unit} TL ile yazılmış, ama TL olarak okundu. Tutarları TL’ye çevirip dosyayı yeniden seçin.`,
    );
  // What went back to a supplier stands rightly among the income, and what a customer brought back among the costs.
  const traded = [...result.entries, ...(rules.invoices ?? [])].filter(
    ({ description }) => !LOWERING.test(normalizeImportText(description)),
  );
  const isOfOtherSide = ({ kind, counterparty }: ImportedEntry) => {
    const own = traded.filter((other) => sameParty(other.counterparty, counterparty));
    const isSale = SALES_KINDS.includes(kind);
    return own.length > 0 && own.every((other) => SALES_KINDS.includes(other.kind) !== isSale);
  };
  const lowering = result.entries.filter(
    (entry, at) =>
      rules.mapping.expenseAmount === undefined &&
      entry.amountMinor > 0 &&
      (plain[at]?.amountMinor ?? 0) > 0 &&
      !returned.has(entry.rowNo) &&
      LOWERING.test(textOf(entry)) &&
      !rules.written?.has(bookedAs(entry)) &&
      !isOfOtherSide(entry),
  );
  if (lowering.length)
    result.doubts.push(
      `${formatInteger(lowering.length)} iade ya da indirim satırı diğerleri gibi toplandı (toplam ${formatMoneyMinor(sumMinor(lowering.map(({ amountMinor }) => amountMinor)))}): ${namesOfSome(lowering)}. Düşülecekse tutarının başına eksi koyup dosyayı yeniden seçin.`,
    );
  // Whoever writes down what is sold on credit has counted it before it is paid.
  const onCredit = result.entries.some((entry) => entry.kind !== 'gider' && ON_CREDIT.test(textOf(entry)));
  const collectedLater =
    onCredit && rules.bookType !== 'serbest_meslek'
      ? unproven.filter((entry) => isReceived(entry) && COLLECTED.test(textOf(entry)))
      : [];
  askWhether(
    collectedLater,
    (some) =>
      `Veresiye ya da faturalı satışlar yanında ${formatInteger(some.length)} tahsilat da gelir sayıldı ${sumAndNames(some)}. Satışı ayrıca yazılanların tahsilatı yeniden gelir olmaz.`,
  );
  const countsOnReceipt = countsPaid || isOfRents;
  const unheard = countsOnReceipt
    ? unreadPayments(
        rows,
        rules.headerRow,
        rules.mapping,
        result.entries.filter(({ kind, collected }) => kind === 'gelir' && collected),
      )
    : null;
  if (unheard)
    ask(
      '“{sütunlar}” sütunu boş olan gelirler de tahsil edilmiş sayıldı (toplam {toplam}).',
      [unheard],
      'Sütun paranın geldiğini gösteriyorsa başlığını “Tahsil tarihi” ya da “Tahsil edildi” yapıp dosyayı yeniden seçin.',
      formatMoneyMinor(unheard.amountMinor),
    );
  const owed = countsOnReceipt ? unreadDebts(rows, rules.headerRow, rules.mapping, result.entries) : null;
  if (owed)
    ask(
      'Gelirlerin hepsi tahsil edilmiş sayıldı, ama “{sütunlar}” sütununda para var (toplam {toplam}).',
      [owed],
      'Henüz gelmeyen paraysa listeye her gelirin gelen kısmını gösteren “Tahsil edilen” sütunu ekleyip dosyayı yeniden seçin.',
      formatMoneyMinor(owed.amountMinor),
    );
  const isKindGiven = rules.mapping.kind === undefined && rules.mapping.expenseAmount === undefined;
  const ofOtherSide = isKindGiven
    ? entriesOfOtherSide(
        result.entries.filter(({ rowNo, amountMinor }) => amountMinor > 0 && !sections.kindAt(rowNo - 1)),
        ({ rowNo }) => rows[rowNo - 1]?.[rules.mapping.expenseCategory ?? rules.mapping.incomeCategory ?? -1],
        rules.livesOfDues === true,
      )
    : [];
  if (ofOtherSide.length)
    result.doubts.push(
      `Listede hem gelir hem gider var, ama hepsi aynı taraftan sayıldı. Öteki taraftan görünen ${formatInteger(ofOtherSide.length)} kayıt (toplam ${formatMoneyMinor(sumMinor(ofOtherSide.map(({ amountMinor }) => amountMinor)))}): ${namesOfSome(ofOtherSide)}. Listeye “Kayıt Türü” sütunu ekleyip “Gelir” ve “Gider” yazın, sonra dosyayı yeniden seçin.`,
    );
  askWhether(
    otherSigns(result.entries, rules.mapping, headings).filter(({ rowNo }) => !sections.kindAt(rowNo - 1)),
    (some) =>
      `${formatInteger(some.length)} kayıt öbürlerinin ters işaretini taşıyor ve giderden düşüldü ${sumAndNames(some)}. Artılar gelen, eksiler giden paraysa Geri’ye basıp kayıt türü için “Gelir” seçin: eksiler gider sayılır. Kart borcunun ödemesi gibi ne gelir ne gider de olabilir.`,
  );
  const unsigned = unsignedCosts(rows, rules.headerRow, rules.mapping);
  if (unsigned)
    result.doubts.push(
      `${formatInteger(unsigned)} satırda bakiye tutar kadar azalıyor, ama tutarın eksi işareti yok: diğerleri gibi sayıldı. Para çıkışıysa başına eksi koyup dosyayı yeniden seçin.`,
    );
  const titles = rows
    .slice(0, rules.headerRow)
    .flatMap((row) => row.filter((cell) => cellText(cell)))
    .map(kindOfTitle)
    .filter((kind) => kind !== null);
  const title = titles.length ? titles : sidesOfHeadings(headings);
  const isOtherSide = (kind: BookEntryKind) =>
    rules.defaultKind !== null && SALES_KINDS.includes(kind) !== SALES_KINDS.includes(rules.defaultKind);
  if (
    rules.mapping.kind === undefined &&
    rules.mapping.expenseAmount === undefined &&
    title.length === 1 &&
    title.every(isOtherSide) &&
    result.entries.every(({ kind }) => isOtherSide(kind) === false)
  )
    result.doubts.push(
      `Listenin başlığı ${title[0] && SALES_KINDS.includes(title[0]) ? 'gelir' : 'gider'} diyor, seçilen kayıt türü ise öteki taraftan. Kayıt türünü denetleyin.`,
    );
  if (below.some((row) => MONTH_FIRST.test(cellText(row[rules.mapping.date ?? -1] ?? null))))
    result.doubts.push(
      'Tarihler ay/gün/yıl sırasıyla yazılmış; gün ile ay karışabilir. Tarihleri gün.ay.yıl yapıp dosyayı yeniden seçin.',
    );
  const limit = rules.directLimitMinor ?? Number.POSITIVE_INFINITY;
  const purchaseOf = (entry: ImportedEntry | CountedInvoice | BookedName) => ({
    kind: entry.kind,
    description: entry.description,
    counterparty: 'counterparty' in entry ? entry.counterparty : null,
    timesLimit: entry.amountMinor / limit,
    isTaxed: 'vatMinor' in entry && entry.vatMinor > 0,
  });
  const ofStrangers = dearOfStrangers(paysTax ? result.entries : [], purchaseOf, {
    before: (invoices.length ? invoices : (rules.booked ?? [])).map(purchaseOf),
    naceCode: rules.naceCode ?? null,
    sellsGoods: rules.bookType !== 'serbest_meslek',
  });
  const mayLast = new Set([
    ...possibleAssets(
      paysTax ? result.entries : [],
      (entry) => partsOf(entry).map(({ kind }) => kind),
      (entry) => ({
        text: textOf(entry),
        timesLimit: entry.description === entry.counterparty ? 0 : entry.amountMinor / limit,
        month: monthOf(entry.entryDate),
        seller: namesRunningCost(entry) ? null : entry.counterparty,
      }),
      rules.naceCode,
    ),
    ...ofStrangers,
  ]);
  const assets = [...mayLast].filter(
    (entry) =>
      !isAtHome(entry) &&
      !rules.booked?.some(
        ({ kind, amountMinor }) => kind === 'demirbas' && amountMinor === entry.amountMinor,
      ),
  );
  const calledIn = (entry: ImportedEntry) =>
    ofStrangers.includes(entry) ? { description: entry.counterparty ?? entry.description } : entry;
  if (assets.length)
    result.warnings.push(
      `${formatInteger(assets.length)} kayıt demirbaş alımı olabilir (toplam ${formatMoneyMinor(sumMinor(assets.map(({ amountMinor }) => amountMinor)))}): ${namesOfSome(assets.map(calledIn))}. Doğrudan gider yazma sınırını aşıyorsa kaydı Kayıtlar sekmesinde iptal edip “${BOOK_ENTRY_KIND_DEFS.demirbas.label}” türüyle yeniden ekleyin (VUK md. 313).`,
    );
  // A firm that lets with VAT has nothing withheld; elsewhere the tax may have a row of its own.
  const isTaxTold =
    rules.bookType === 'basit_usul' ||
    result.entries.some((entry) => paysWithheldTax(entry, entry.amountMinor / 100));
  const netRents = isTaxTold
    ? []
    : result.entries.filter(
        (entry) =>
          !entry.withholdingMinor &&
          !entry.vatMinor &&
          NET_RENT.test(textOf(entry)) &&
          !namesFifth(entry.description, entry.amountMinor / 100),
      );
  if (netRents.length)
    result.warnings.push(
      `${formatInteger(netRents.length)} kira net yazılmış (toplam ${formatMoneyMinor(sumMinor(netRents.map(({ amountMinor }) => amountMinor)))}): ${namesOfSome(netRents)}. Stopaj kesildiyse Kayıtlar sekmesinde tutarı brüt yapıp stopajı ekleyin (GVK md. 94).`,
    );
  const received = plain.filter(({ kind, rowNo }) => SALES_KINDS.includes(kind) && !returned.has(rowNo));
  const receivedMinor = received.reduce((sum, { amountMinor }) => sum + amountMinor, 0);
  if (receivedMinor < 0 && received.every(({ amountMinor }) => amountMinor <= 0))
    result.doubts.push(
      `Gelirlerin hepsi eksi (toplam ${formatMoneyMinor(receivedMinor)}). Ödenen paraysa kayıt türü olarak gider seçin; iade değil de gelen paraysa dosyadaki eksi işaretlerini kaldırıp yeniden seçin.`,
    );
  const discounts = discountsIn(rows, rules.headerRow, rules.mapping);
  const areReturnsRead = isByKinds && ofKinds.some(({ isReturned }) => isReturned);
  if (discounts?.isInAmount === null && !areReturnsRead)
    ask(
      '“{sütunlar}” sütunu okunmadı: tutarlardan düşülmüş olup olmadığı listeden anlaşılmıyor.',
      [discounts],
      'Düşülmemişse kalan tutarın sütununu ekleyip dosyayı yeniden seçin.',
    );
  const partlyBack =
    discounts || areReturnsRead
      ? []
      : received.filter(({ rowNo, amountMinor }) => amountMinor > 0 && rows[rowNo - 1]?.some(isPartlyBack));
  if (partlyBack.length)
    result.warnings.push(
      `${formatInteger(partlyBack.length)} siparişin bir kısmı iade edilmiş, ama ne kadarı listede yazmıyor: hepsi satış sayıldı (toplam ${formatMoneyMinor(sumMinor(partlyBack.map(({ amountMinor }) => amountMinor)))}). İade edilen tutarı satıştan iade olarak ayrıca ekleyin.`,
    );
  const isOfBothSides = isByKinds && ofKinds.some(({ kind }) => kind);
  const counted = isByKinds ? ofKinds : [];
  const used = Object.values(rules.mapping);
  // What was taken off a purchase is in its price.
  const charged = received.length ? (payoutIn(rows, rules.headerRow)?.parts ?? []) : [];
  // "Giderler" beside "Yakıt" and "Yevmiye" is what they come to, or they are what it is made of.
  const spentIn = (row: Row) => readNumber(row[rules.mapping.expenseAmount ?? -1] ?? null).value ?? ZERO;
  const isAllRead =
    rules.mapping.expenseAmount !== undefined &&
    below.every((row) =>
      charged
        .reduce((sum, column) => sum.plus(readNumber(row[column] ?? null).value ?? ZERO), ZERO)
        .eq(spentIn(row)),
    );
  const unread = charged.flatMap((column) =>
    isAllRead ||
    used.includes(column) ||
    column === discounts?.column ||
    RETURNED_BASE.test(normalizeImportText(headings[column]))
      ? []
      : cellText(headings[column]),
  );
  const kept =
    isOfBothSides || (charged.length && isAllRead)
      ? []
      : keptBackIn(rows, rules.headerRow, rules.mapping, !received.length);
  const keptBack = [...new Set([...kept, ...unread])].filter(
    (name) => ![...counted, ...told.asked].some(({ heading }) => heading === name),
  );
  if (keptBack.length)
    ask(
      'Vergi ya da kesinti sütunları okunmadı: {sütunlar}.',
      keptBack.map((heading) => ({ heading })),
      'KDV, stopaj ya da tevkifatsa o alan için bu sütunu seçin; giderse ayrıca yazın.',
    );
  // Nothing was added to the price before the charges were taken off.
  if (charged.length && rules.mapping.vatRate !== undefined && rules.mapping.vat === undefined)
    result.doubts.push(
      `Satıştan kesintiler (${charged.map((column) => cellText(headings[column])).join(', ')}) düşülünce ödenen tutar kalıyor: satış KDV dahil görünüyor, KDV ise üstüne eklendi. Öyleyse satışı ve kesintileri KDV’siz yazıp dosyayı yeniden seçin.`,
    );
  const soldByRates =
    rules.bookType === 'basit_usul' || received.some(({ vatMinor }) => vatMinor)
      ? []
      : salesOfRates(rows, rules.headerRow);
  if (received.length && soldByRates.length)
    ask(
      'Satışlar KDV oranlarına göre ayrılmış ({sütunlar}), ama KDV’leri listede yok: kayıtlar KDV’siz alındı.',
      soldByRates.map((heading) => ({ heading })),
      'KDV’yi bir “KDV” sütununa yazıp dosyayı yeniden seçin.',
    );
  const ofRatesAlone = salesOfRatesAlone(rows, rules.headerRow);
  if (ofRatesAlone.length && rules.bookType !== 'basit_usul')
    ask(
      'Satışların yalnız KDV oranları yazılı ({sütunlar}): KDV’leri tutarlarının içinde sayıldı.',
      ofRatesAlone.map((heading) => ({ heading })),
      'Tutarlar KDV’sizse KDV’lerini bir “KDV” sütununa yazıp dosyayı yeniden seçin.',
    );
  // A shop's costs of each day stand there without their VAT; beside nothing but purchases the rate may be theirs, too.
  const bought = sides.filter(({ kind }) => kind === 'emtia_alis');
  const isOfTrade = sides.every(
    (one) => bought.includes(one) || SALES_KINDS.some((kind) => kind === one.kind),
  );
  const unrated =
    isRateOfIncome && !beside && isOfTrade && rules.bookType !== 'basit_usul'
      ? rated.flatMap((row) =>
          bought.map(({ column }) => decimalToMinor(readNumber(row[column] ?? null).value ?? ZERO)),
        )
      : [];
  if (unrated.some(Boolean))
    ask(
      '“{sütunlar}” yalnız satışların oranı sayıldı; alışlar KDV’siz alındı (toplam {toplam}).',
      named([vatRate]),
      'Alışların da oranıysa sütunu alış sütununun ardına taşıyıp dosyayı yeniden seçin.',
      formatMoneyMinor(sumMinor(unrated)),
    );
  const unreadVat = unreadVats(rows, rules.headerRow, rules.mapping, result.entries);
  if (unreadVat.length)
    ask(
      'KDV görünen sütunlar okunmadı (toplam {toplam}): {sütunlar}.',
      unreadVat,
      `Kayıtların KDV’siyse “KDV tutarı” ya da “Giderin KDV tutarı” için bu sütunu seçin.`,
      formatMoneyMinor(sumMinor(unreadVat.map(({ amountMinor }) => amountMinor))),
    );
  result.doubts.push(...vatDoubts(rows, rules.mapping, result.entries));
  const charges = chargesWithVat(rows, rules.headerRow, rules.mapping);
  if (charges)
    ask(
      `“{sütunlar}” sütunu tutarın değil, ondan düşülen “${charges}” sütununun KDV’si görünüyor.`,
      named([rules.mapping.vat ?? -1]),
      `Öyleyse KDV için bu sütunu seçmeyin; “${charges}” tutarını KDV’siyle ayrıca gider yazın.`,
    );
  const sentBack = headings.flatMap((heading, at) =>
    RETURNED_BASE.test(normalizeImportText(heading)) &&
    below.some((row) => readNumber(row[at] ?? null).value?.gt(0))
      ? [at]
      : [],
  );
  if (sentBack.length)
    ask(
      'İade sütunları okunmadı: {sütunlar}.',
      named(sentBack),
      'Tutarlar iadeler düşülmeden yazılmışsa iadeleri düşüp dosyayı yeniden seçin.',
    );
  if (passedOn)
    ask(
      'Her satırda giderler gelire eşit (toplam {toplam}): satış başkası adına yapıldıysa yalnız komisyon gelirdir.',
      named([amount, expenseAmount]),
      'Öyleyse “Tutar” için komisyon sütununu seçip gider sütununu boş bırakın.',
      formatMoneyMinor(passedOn),
    );
  const instalments = instalmentsIn(rows, rules.headerRow, result.entries);
  if (instalments.length)
    result.doubts.push(
      `${formatInteger(instalments.length)} kayıt taksitli alımların parçası (toplam ${formatMoneyMinor(sumMinor(instalments.map(({ amountMinor }) => amountMinor)))}): ${namesOfSome(instalments)}. Satırlarda bütün alımın tutarı yineleniyorsa ya da alımın faturası ayrıca yazıldıysa birden çok kez sayılır: öyleyse fazlasını ekledikten sonra Kayıtlar sekmesinde iptal edin.`,
    );
  askWhether(
    openOrders(rows, rules.headerRow, result.entries),
    (some) =>
      `${formatInteger(some.length)} sipariş daha teslim edilmemiş görünüyor, ama satış sayıldı ${sumAndNames(some)}. Faturası kesilmemiş olabilir.`,
  );
  const vouchers = voucherSales(rows, rules.headerRow, result.entries);
  if (vouchers.length)
    result.doubts.push(
      `${formatInteger(vouchers.length)} satışta hediye çeki ya da kartı geçiyor (toplam ${formatMoneyMinor(sumMinor(vouchers.map(({ amountMinor }) => amountMinor)))}): ${namesOfSome(vouchers)}. Hem satıldığında hem kullanıldığında yazılan çek iki kez sayılır: öyleyse birini ekledikten sonra Kayıtlar sekmesinde iptal edin.`,
    );
  const alike = rowsOfWholeDocuments(rows, result.entries);
  if (alike)
    result.doubts.push(
      `${formatInteger(alike)} belgenin her satırında aynı tutar var: belgenin toplamı satırlarında yineleniyorsa birden çok kez sayılır. Satırın kendi tutarının sütununu seçin ya da her belgeden bir satır bırakın.`,
    );
  const asWritten = given.given?.length === rows.length ? given.given : rows;
  result.doubts.push(...mistypedTotals(asWritten, rules.headerRow));
  // A program's total may have cancelled documents or not.
  const live = rows.map((row) => (cancellationOf(row, rules.mapping) ? [] : row));
  const [all, withoutCancelled] = [rows, live].map((given) =>
    totalDoubts(given, rules.headerRow, totalledColumns(result.entries, rules.mapping)),
  );
  if (all?.length && withoutCancelled?.length)
    result.doubts.push(...all.map((doubt) => `${doubt} Dosyadan satır sildiyseniz fark ondan olabilir.`));
  const allowedAndNot = disallowedReader(rows, rules.headerRow, rules.mapping, isByKinds ? ofKinds : []);
  const withGuestTax = guestTaxReader(rows, rules.headerRow);
  const wholes = Map.groupBy(result.entries, ({ rowNo, kind }) => `${rowNo} ${kind}`);
  const ofIncome = ofKinds.filter(({ kind }) => SALES_KINDS.some((one) => one === kind));
  const earnsRents =
    ofIncome.length > 0 && ofIncome.every(({ heading }) => /\bkira/.test(normalizeImportText(heading)));
  const entries = withOwedParts(result, rows, rules, nameRent, earnsRents).flatMap((entry) =>
    partsOf(entry, wholes.get(`${entry.rowNo} ${entry.kind}`)?.[0])
      .flatMap(allowedAndNot)
      .flatMap(withGuestTax),
  );
  const ofOthersSold = entries.filter(isSoldForOthers);
  if (ofOthersSold.length && !ofOthers && !passedOn)
    result.doubts.push(
      `${formatInteger(ofOthersSold.length)} kayıt başkası adına yapılan satış olabilir (toplam ${formatMoneyMinor(sumMinor(ofOthersSold.map(({ amountMinor }) => amountMinor)))}): ${namesOfSome(ofOthersSold)}. Öyleyse yalnız komisyonu gelirdir: satış yerine komisyonu yazıp, satanın aktardığı parayı silip dosyayı yeniden seçin.`,
    );
  const withRents = entries.map(nameRent);
  const ofTax = rules.livesOfDues ? { entries: withRents, rows: [] } : withTaxRows(withRents, rules.bookType);
  for (const { rowNo, description, amountMinor } of ofTax.rows)
    result.skipped.push({
      rowNo,
      reason: `${description} (${formatMoneyMinor(amountMinor)}): gelirden kesilen vergi (stopaj) olarak okundu; gider değildir, yıllık vergiden düşülür.`,
    });
  const ofLoans = ofTax.entries.filter(isOfHomesLoan);
  if (ofLoans.length)
    result.assumptions.push(
      `Kiraya verilen konutun kredi faizi kiradan indirilmez (GVK md. 74): ${namesOfSome(ofLoans)} (toplam ${formatMoneyMinor(sumMinor(ofLoans.map(({ amountMinor }) => amountMinor)))}) kanunen kabul edilmeyen gider sayıldı.`,
    );
  const allowed = ofTax.entries.map((entry) =>
    ofLoans.includes(entry) ? { ...entry, kind: 'kkeg' as const, expenseCategory: null } : entry,
  );
  const signed = withPlaces(withSigns(allowed));
  const isBookedAs = bookedReader(rules.booked ?? []);
  const namesBeside = ofIncome.flatMap(({ heading }) => (isTenantsOwn(heading) ? heading : []));
  askWhether(
    signed.filter(
      (entry) =>
        isLandlord &&
        SALES_KINDS.includes(entry.kind) &&
        namesBeside.some((name) => entry.description === name || entry.description.endsWith(` · ${name}`)) &&
        !isBookedAs(entry),
    ),
    (some) =>
      `Kiracıların aidat, yakıt, elektrik ya da su için ödediği ${formatInteger(some.length)} tutar kira geliri sayıldı ${sumAndNames(some)}. Yönetime ya da kuruma siz aktarıyorsanız kira değildir (GVK md. 70); aktardığınızı gider de yazmayın.`,
  );
  const taken = signed.filter(isTaken);
  result.ofRows.push(...chargedTwice(taken, rules.charges ?? [], invoices));
  const left = [
    ...[...uncounted, ...result.cancelled].map(({ description, amountMinor }) => ({
      name: description,
      amountMinor,
    })),
    ...unreadable,
  ];
  // What came of a price counts for nothing where the price does.
  const { collected: _, ...ofPrices } = rules.mapping;
  const read = isOnPayment ? rules.mapping : ofPrices;
  // Whoever chose another amount knows of the one that its heading names.
  const suggested = detectBookImportLayout(rows)?.mapping.amount;
  const written = asWritten[rules.headerRow] ?? [];
  const ownShares = [amount, ...ofKinds.map(({ column }) => column)].filter(
    (column) => cellText(headings[column]) === OWN_RENT && cellText(written[column]) !== OWN_RENT,
  );
  const ofOwners = [
    ...(amount === suggested ? [] : othersSharesIn(below, headings, amount)),
    ...ownShares.flatMap((column) => othersSharesIn(asWritten.slice(rules.headerRow + 1), written, column)),
  ];
  const isAsked = (heading: string) =>
    (besides.length > 0 && heading === paidHeading) ||
    heading === cellText(headings[suggested ?? -1]) ||
    ofOwners.some((column) => cellText(written[column]) === heading) ||
    result.questions.some(({ headings }) => headings.includes(heading)) ||
    [...result.doubts, ...askedOfRows].some((doubt) => doubt.includes(heading));
  const lost = unaccountedColumns({
    given: given.given ?? rows,
    rows,
    headerRow: rules.headerRow,
    entries: signed,
    leftRows: new Set(result.skipped.flatMap(({ rowNo, reason }) => (reason === NO_AMOUNT ? [] : rowNo))),
  }).filter(({ heading }) => !isAsked(heading));
  // Goods that came back lower each month's sales, and no kind of a whole list does.
  const areReturned =
    rules.defaultKind !== null &&
    SALES_KINDS.includes(rules.defaultKind) &&
    lost.every(({ heading }) => /\biade/.test(normalizeImportText(heading)));
  if (lost.length)
    result.questions.push({
      ...columnQuestion(
        'Ne gelir ne gider sayılan tutar sütunları var (toplam {toplam}): {sütunlar}.',
        lost,
        areReturned
          ? 'Tutarlardan düşülmemiş satıştan iadeyse KDV’siyle Kayıtlar sekmesinde emtia alışı olarak ekleyin.'
          : 'Sayılmaları gerekiyorsa dosyayı bir kez daha seçip “Tutar” için bu sütunu, kayıt türü için türünü seçin.',
        formatMoneyMinor(sumMinor(lost.map(({ amountMinor }) => amountMinor))),
      ),
      isOfMonth: areReturned || lost.some(({ heading }) => mayBeEmployersPart(rows, heading)),
    });
  const more = new Map(isAllPaid ? besides.map(({ rowNo, moreMinor }) => [rowNo, moreMinor]) : []);
  const asPaid = signed.map((entry) => {
    const moreMinor = (entry.kind === 'gelir' && more.get(entry.rowNo)) || 0;
    if (moreMinor) more.delete(entry.rowNo);
    return { ...entry, amountMinor: entry.amountMinor + moreMinor };
  });
  const isPaidColumn = (heading: string) => besides.length > 0 && isAllPaid && heading === paidHeading;
  const readingWith = (entries: readonly ImportedEntry[]): ListReading => {
    const reading = readingOf({
      given: given.given ?? rows,
      rows,
      headerRow: rules.headerRow,
      mapping: countsOnReceipt ? rules.mapping : read,
      kinds: counted,
      defaultKind: rules.defaultKind,
      entries,
      countsOnReceipt,
      suggested,
    });
    return {
      ...reading,
      uncounted: reading.uncounted.filter(({ heading }) => !isPaidColumn(heading)),
      contained: [...reading.contained, ...(isPaidColumn(paidHeading) ? [paidHeading] : [])],
    };
  };
  const notTaken = asPaid.filter((entry) => !isTaken(entry));
  const reading = readingWith(taken);
  const within = isLandlord ? reading.contained.filter(isTenantsOwn) : [];
  if (within.length)
    ask(
      'Kira sayılan tutarın içinde “{sütunlar}” de var.',
      within.map((heading) => ({ heading })),
      'Yönetime ya da kuruma siz aktarıyorsanız kira değildir (GVK md. 70): öyleyse “Tutar” için yalnız kiranın sütununu seçin.',
    );
  return {
    ...result,
    skipped: [
      ...result.skipped,
      ...notTaken.map(({ rowNo, description, amountMinor }) => ({
        rowNo,
        reason: `${description} (${formatMoneyMinor(amountMinor)}): siz almadınız.`,
      })),
    ],
    unsure: result.unsure.filter(isTaken),
    payments: result.payments.filter(isTaken),
    advances: result.advances.filter(isTaken),
    columns: countedColumns(rows, rules.headerRow, rules.mapping, ofKinds, rules.defaultKind),
    entries: asPaid.filter(isTaken).map(nameWhose),
    // As the book has them.
    cancelled: result.cancelled.flatMap((entry) => partsOf(entry)).map(nameWhose),
    countedAs: countedAs(asPaid.filter(isTaken), left, rows, rules.headerRow, read, ofKinds, notTaken),
    reading,
    leftOut:
      notTaken.length || payments.size
        ? {
            entries: notTaken.map(nameWhose),
            reading: readingWith([...signed, ...withSigns([...payments])]),
          }
        : null,
  };
}

/** Goods come in and go out like money. */
const countsGoods = ({ headings, mapping, goods }: BookList): boolean =>
  goods >= 0 && /^(?:giris|giren)$/.test(normalizeImportText(headings[mapping.amount ?? -1]));

const ON_CREDIT =
  /\b(?:veresiye|vadeli|acik hesap|fatura\w*)\b.*\bsatis|\bsatis\w* (?:veresiye|vadeli|fatura)/;
const ADVANCE = /\b(?:avans(?:i|lar|lari)?|kapora(?:si)?|on odeme(?:si)?|pesinat(?:i)?)\b/;
const REST = /\b(?:kalan|bakiye|son odeme|\d taksit)\b/;
const COLLECTED = /\btahsil(?:at\w*|i|edil\w*)?\b/;
/** A description that ends so names what lowers the rows beside it. */
const LOWERING = /\b(?:iade(?:si|ler)?|iskonto(?:su)?|indirim(?:i)?)$/;
/** "03/25/2025": the month stands first, also where another day could be either. */
const MONTH_FIRST = /^(?:0?\d|1[0-2])[/.-](?:1[3-9]|2\d|3[01])[/.-]\d{4}$/;

/** A company's name alone may be that of a customer. */
const CLIENT = /^(?:mukellef|defter sahibi)(?: (?:adi|unvani?|adi soyadi))?$/;
const OF_SIDE = /^(?:(satis|musteri|alici)|alis|alim|indirilecek|satici|tedarikci)\b/;

/** "Alış tutarı", "İndirilecek KDV" and "Tedarikçi" tell what a list is of, as its title does. */
const sidesOfHeadings = (headings: Row): BookEntryKind[] => [
  ...new Set(
    headings.flatMap((heading) => {
      const told = OF_SIDE.exec(normalizeImportText(heading));
      return told ? [told[1] ? ('gelir' as const) : ('gider' as const)] : [];
    }),
  ),
];

const RETURNED_BASE = /^(?:\w+ )?iade(?:si|ler|leri)? (?:matrah|kdv)/;

/** What is told by nobody but its party had no words while his column wasn't known. */
function withoutParty(entry: ImportedEntry): ImportedEntry[] {
  const { kind, counterparty, description } = entry;
  if (!counterparty || !description.startsWith(counterparty)) return [];
  const rest = description.slice(counterparty.length).replace(/^ · /, '');
  return [{ ...entry, description: rest || BOOK_ENTRY_KIND_DEFS[kind].label }];
}

/** Fees that count as received though the list, which has a place for it, marks none. */
function unmarkedFees(
  entries: readonly ImportedEntry[],
  rows: readonly Row[],
  { mapping }: ImportRules,
): ImportedEntry[] {
  const columns = [mapping.collected, mapping.collectedOn].filter((column) => column !== undefined);
  if (!columns.length) return [];
  return entries.filter(
    ({ rowNo, kind, collected }) =>
      kind === 'gelir' &&
      collected &&
      columns.every((column) => !cellText(rows[rowNo - 1]?.[column] ?? null)),
  );
}

/** The fees of a self-employed person, a landlord's rents or an association's dues, by what was received of them. */
function withOwedParts(
  { entries, warnings, skipped }: ImportedRows,
  rows: readonly Row[],
  { bookType, livesOfDues, mapping: { collected } }: ImportRules,
  nameRent: (entry: ImportedEntry) => ImportedEntry,
  earnsRents: boolean,
): ImportedEntry[] {
  if (!livesOfDues && collected === undefined) return entries;
  const isOnPayment = (entry: ImportedEntry) =>
    entry.kind === 'gelir' &&
    (livesOfDues ||
      bookType === 'serbest_meslek' ||
      (!entry.vatMinor && (earnsRents || /\bkira/.test(normalizeImportText(nameRent(entry).description)))));
  const parts = entries.map((entry) =>
    isOnPayment(entry) ? paidAndOwed(entry, rows[entry.rowNo - 1]?.[collected ?? -1]) : [entry],
  );
  if (livesOfDues) {
    const isOwed = ({ kind, collected: isPaid }: ImportedEntry) => kind === 'gelir' && !isPaid;
    const owed = parts.flat().filter(isOwed);
    for (const { rowNo, description, amountMinor } of owed)
      skipped.push({
        rowNo,
        reason: `${description} (${formatMoneyMinor(amountMinor)}): tahsil edilmedi; ödendiğinde gelir yazılır.`,
      });
    return parts.flat().filter((entry) => !isOwed(entry));
  }
  const partlyPaid = parts.filter(({ length }) => length > 1).length;
  if (partlyPaid)
    warnings.push(
      `${formatInteger(partlyPaid)} gelirin bir kısmı tahsil edilmiş; her biri tahsil edilen ve edilmeyen kısmıyla iki kayıt olur.`,
    );
  return parts.flat();
}

/** What is left of a rent once its tax was withheld; "Net Yapı dükkân kirası" is paid to a firm. */
const NET_RENT = new RegExp(
  `^(?!.*\\bbrut).*(?:\\bkira(?:si|lari|lar)?\\b.* net(?= (?:tutar|ode|\\d|${FOLDED_MONTH_NAMES.join('|')})|$)|\\bnet (?:(?:odenen|aylik|dukkan|ofis|buro|isyeri|magaza|depo) )*kira(?:si|lari|lar)?\\b)`,
);

function assumptionsOf({ mapping, bookType }: ImportRules, isPaidOn: boolean): string[] {
  const { expenseVat, vat = expenseVat, vatRate, collected = mapping.collectedOn } = mapping;
  const freelance = bookType === 'serbest_meslek';
  return [
    vat === undefined && vatRate === undefined && 'KDV sütunu yok; kayıtlar KDV’siz alınır.',
    vat === undefined && vatRate !== undefined && 'KDV tutarı, tutar ile KDV oranından hesaplanır.',
    vat !== undefined && vatRate === undefined && 'KDV oranı, KDV ile tutardan hesaplanır.',
    freelance &&
      collected === undefined &&
      !isPaidOn &&
      'Tahsil sütunu yok; gelirler tahsil edilmiş sayılır.',
    freelance && 'Serbest meslekte emtia olmaz: satışlar gelir, alışlar gider olarak alınır.',
  ].filter((assumption) => assumption !== false);
}

const isWithholdingInvoice = (cell: Cell): boolean =>
  typeof cell === 'string' && /^tevkifat(li)?( satis| iade)?( faturasi)?$/.test(normalizeImportText(cell));

/** Each column of amounts with what was read of it; the expenses' own ones have those of their entries. */
function totalledColumns(
  entries: readonly ImportedEntry[],
  { amount, vat, expenseAmount, expenseVat }: BookImportMapping,
) {
  const columnOf = (column: number | undefined, field: 'amount' | 'vat', kinds: readonly BookEntryKind[]) => {
    if (column === undefined) return [];
    const own = entries.filter(({ kind }) => kinds.includes(kind));
    const amountsOf = (key: 'amount' | 'vat') =>
      new Map(own.map((entry) => [entry.rowNo - 1, entry[`${key}Minor`]] as const));
    return field === 'amount'
      ? [{ label: 'tutar', column, amounts: amountsOf('amount'), taxes: amountsOf('vat') }]
      : [{ label: 'KDV', column, amounts: amountsOf('vat') }];
  };
  const kindsBeside = (other: number | undefined) => (other === undefined ? BOOK_ENTRY_KINDS : SALES_KINDS);
  return [
    ...columnOf(amount, 'amount', kindsBeside(expenseAmount)),
    ...columnOf(expenseAmount, 'amount', SPENDING_KINDS),
    ...columnOf(vat, 'vat', kindsBeside(expenseVat)),
    ...columnOf(expenseVat, 'vat', SPENDING_KINDS),
  ];
}

const TOLERATED_MINOR = 100;

/** Whether VAT is that of a rate only once it is taken out of its amount. */
const isVatWithin = ({ amountMinor, vatMinor }: ImportedEntry): boolean =>
  !isVatOf(vatMinor, amountMinor) && isVatOf(vatMinor, amountMinor - vatMinor);

/** Whether most entries have their VAT in them. */
function hasAmountsWithVat(entries: readonly ImportedEntry[]): boolean {
  const taxed = entries.filter(({ vatMinor }) => vatMinor);
  return taxed.filter(isVatWithin).length * 2 > taxed.length;
}

/** What tells of amounts whether their VAT is in them. */
const TELLS_VAT = /%|\b(?:matrah|haric|dahil|net|kdv ?siz|kdv ?li|oran)/;

/** Sales and purchases with a VAT of their own each: the sales, where neither rates nor totals tell whether it is in them. */
function openVat(
  rows: readonly Row[],
  { headerRow, mapping }: ImportRules,
  entries: readonly ImportedEntry[],
): ImportedEntry[] | null {
  const { vat, expenseVat } = mapping;
  const headings = Array.from(rows[headerRow] ?? [], normalizeImportText);
  const isTold =
    headings.some((text) => TELLS_VAT.test(text)) ||
    rows[headerRow]?.some((heading) => typeof heading === 'string' && heading.endsWith(WITHOUT_VAT));
  if (vat === undefined || expenseVat === undefined || isTold) return null;
  const sales = entries.filter(({ kind, vatMinor }) => vatMinor > 0 && SALES_KINDS.includes(kind));
  const isTotal = (column: number) =>
    sales.every(({ rowNo, amountMinor, vatMinor }) =>
      readNumber(rows[rowNo - 1]?.[column] ?? null)
        .value?.times(100)
        .eq(amountMinor + vatMinor),
    );
  return sales.length &&
    !sales.some(({ amountMinor, vatMinor }) => isVatOf(vatMinor, amountMinor)) &&
    !headings.some((_, column) => isTotal(column))
    ? sales
    : null;
}

const hasOddVat = ({ amountMinor, vatRate, vatMinor }: ImportedEntry) =>
  D(vatRate).times(amountMinor).minus(vatMinor).abs().gt(TOLERATED_MINOR);
