// Lists that give each kind of income or cost, or each VAT rate, a column of its own.

import { currencyOfHeading } from '../../../../kur/heading-currency.ts';
import { ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { uncountedBy } from '../../uncounted.ts';
import { CATEGORY_SYNONYMS, kindNamed, synonymLookup } from '../headings/cells.ts';
import { EARNED, holdsVat, layoutOf, matchColumn, PRICE, sideOfVat } from '../headings/layout.ts';
import { isCommissionEarned } from '../judged/unclear-entries.ts';
import { SHARED } from '../orders/kept-back.ts';
import { isUndone } from '../rows/row-meaning.ts';
import {
  areDuesOpen,
  isFlat,
  isPaidRents,
  LET_BY_CLUB,
  LET_BY_OWNER,
  LET_BY_TRADER,
  RENT,
  RENT_PAID,
  rentOf,
  USED_BY_TENANT,
  withoutHome,
} from './homes.ts';
import {
  ADVERTISED,
  isAdded,
  isAllSoldOrSpent,
  isIncome,
  isKnown,
  isOfTrade,
  isPlain,
  type KindColumn,
  numberIn,
  READ_AS_COST,
  sumIn,
} from './kind-column.ts';
import {
  isDifference,
  isRest,
  isRunningSum,
  isSumOf,
  isTotal,
  isWithVat,
  returnedColumns,
} from './made-of-others.ts';
import {
  arePrices,
  countsUp,
  DRIVEN,
  holdsAmounts,
  holdsPhoneNumbers,
  holdsWholeMeasures,
  isCount,
  isFactor,
  isGivenAway,
} from './measures.ts';
import {
  CHARGED,
  CUSTOMER,
  DEPRECIATED,
  FOR_OUTLAYS,
  FOR_THE_ROAD,
  FREIGHT,
  isLoneTotal,
  kindOfColumn,
  MAY_BE_RECEIVED,
  SIDES_BASE,
  SIDES_RATE,
  withoutRates,
} from './named-columns.ts';
import { isInstalment, isLeftOf, isPaidPart, isTillBalance, receivedOf } from './paid-parts.ts';
import { withoutPartners, withoutSplit, withTakings } from './takings.ts';
import { toldByResult, toldByTotals, withNamedTotals } from './told-by-totals.ts';
import { VAT_REMARK } from './vat-remarks.ts';
import {
  CLIENT,
  DUES,
  DUES_OF_PLACE,
  FEE,
  HOLDS_MEASURES,
  LANDLORD,
  MEAL_CARD,
  MEMBER,
  NO_KIND,
  OF_MONTH,
  OWN_PRICE,
  PAID_BY,
  PAID_OR_SOLD,
  PAYER,
  PLAIN_COST,
  ROW_TOTAL,
  TAKEN_BY,
  TOLD_BY_HEAD,
  TRADE,
  TURNOVER,
} from './words.ts';

/** Whose treatment an institution pays. */
const PATIENTS = /\b(?:muayene\w*|hasta\w*|klinik|poliklinik|tedavi|recete\w*|ameliyat)\b/;

const SAYS_SOLD = /\w (?:satis|ciro|hasilat)(?:i|su|lari)?$/;

const NOTHING_SOLD = /^(?:gunluk )?kazanc$|^(?:toplanan )?aidat(?:lar|i|lari)?(?: gelir(?:i|leri))?$/;

const USED_UP = /^(?:un|maya|hammadde|deterjan|poset|ambalaj)\b/;

/** Who sells oil may wash cars as well; a taxi and a building don't. */
const SERVED = /^(?:temizlik|yikama|tamir|bakim|asansor)\b/;

/** Proving them takes many looks at each row, and each step of an import asks for them. */
const provenColumns = new WeakMap<readonly Row[], ReadonlyMap<number, readonly KindColumn[]>>();

/** The columns of a list that hold a kind of income or cost each: some name it, the others stand among them. */
export function kindColumns(rows: readonly Row[], headerRow: number): readonly KindColumn[] {
  const known = provenColumns.get(rows);
  const found = known?.get(headerRow) ?? withVatOfTotal(rows, headerRow, findAlsoWithVat(rows, headerRow));
  provenColumns.set(rows, new Map([...(known ?? []), [headerRow, found]]));
  return found;
}

/** What says so, or comes to no more than a total "KDV dahil", has the VAT in it. */
function withVatOfTotal(rows: readonly Row[], headerRow: number, found: KindColumn[]): KindColumn[] {
  const headings = rows[headerRow] ?? [];
  const { vat, vatRate } = layoutOf(headings, headerRow).mapping;
  // Of a list without sides its user tells that it is of income.
  const own = found.filter((one) => !isAdded(one));
  const earned = own.filter((one) => !one.kind || isIncome(one));
  const summed = earned.length ? earned : own;
  const below = rows.slice(headerRow + 1).filter((row) => row.some(cellText) && !row.some(namesTotal));
  const isWhole = (column: number) =>
    found.every((one) => one.column !== column) &&
    below.some((row) => numberIn(row[column])?.gt(0)) &&
    below.every((row) => (numberIn(row[column]) ?? ZERO).eq(sumIn(row, summed) ?? ZERO));
  if (vat !== undefined || vatRate !== undefined) return found;
  const isOfWhole = headings.some((heading, column) => holdsVat(heading) && isWhole(column));
  const isToldApart = (one: KindColumn) =>
    headings.some((heading) => sideOfVat(heading) === (isIncome(one) ? 'sales' : 'costs'));
  return found.map((one) =>
    (isOfWhole && summed.includes(one)) || (holdsVat(one.heading) && !isToldApart(one))
      ? { ...one, holdsVat: true }
      : one,
  );
}

/**
 * Takings that only "Z Toplamı (KDV Dahil)" tells aren't lost beside the costs. "Satış (KDV Dahil)" tells its side as "Satış"
 * does, where no other column is the amount or its VAT.
 */
function findAlsoWithVat(rows: readonly Row[], headerRow: number): KindColumn[] {
  const found = findKindColumns(rows, headerRow);
  const headings = rows[headerRow] ?? [];
  const own = found.filter((one) => !isAdded(one));
  const { amount = -1, vat, vatRate } = layoutOf(headings, headerRow).mapping;
  const isTaxTold = vat !== undefined || vatRate !== undefined;
  if (own.some(isIncome) || (!own.length && isTaxTold)) return found;
  const bare = headings.map((cell) =>
    typeof cell === 'string' ? cell.replace(VAT_REMARK, ' ').trim() : cell,
  );
  if (bare.every((cell, column) => cell === headings[column])) return found;
  const all = findKindColumns(rows.with(headerRow, bare), headerRow);
  const isTold = (one: KindColumn) => !isAdded(one) && (own.length ? isIncome(one) : isKnown(one));
  const kinds = all.filter((one) => !isAdded(one));
  // "Tutar" may be what was added of them.
  const isOther =
    !own.length &&
    amount >= 0 &&
    !isAdded({ heading: cellText(headings[amount]) }) &&
    rows.slice(headerRow + 1).some((row) => !(sumIn(row, kinds) ?? ZERO).eq(numberIn(row[amount]) ?? ZERO));
  if (isOther || !all.some(isTold)) return found;
  return all.map((one) => {
    const heading = cellText(headings[one.column]);
    return VAT_REMARK.exec(heading)?.slice(1).some(Boolean)
      ? { ...one, heading, holdsVat: true }
      : { ...one, heading };
  });
}

function findKindColumns(rows: readonly Row[], headerRow: number): KindColumn[] {
  const headings = withoutRates(Array.from(rows[headerRow] ?? [], normalizeImportText));
  const own = headings.filter((_, column) => !isAdded({ heading: cellText(rows[headerRow]?.[column]) }));
  const below = rows.slice(headerRow + 1).filter((row) => !isUndone(row));
  const hasRates = headings.some((text) => SIDES_RATE.test(text));
  const isWayToPay = (text: string) =>
    PAID_BY.test(text) ||
    (PAID_OR_SOLD.test(text) && headings.some((other) => PAID_BY.test(other.replace(/ tutari$/, '')))) ||
    // Beside its turnover a café's meal cards are part of that.
    (MEAL_CARD.test(text) && headings.some((other) => TRADE.test(other)));
  const isOfAssets = headings.some((text) => DEPRECIATED.test(text));
  const hasClients = headings.some((text) => CLIENT.test(text));
  const bases = new Set(headings.filter((text) => SIDES_BASE.test(text)).map(kindNamed));
  const sold = headings.findIndex(
    (text) => EARNED.test(text) || TURNOVER.test(text) || kindNamed(text)?.startsWith('emtia'),
  );
  const sells = sold >= 0;
  const isPriced =
    headings.some((text) => CUSTOMER.test(text)) && !headings.some((text) => /^navlun/.test(text));
  const priceName = hasClients ? /\bucreti?$/ : isPriced ? OWN_PRICE : null;
  const price = headings.findIndex((text) => priceName?.test(text));
  // Behind what was sold it may be what that cost.
  const fee = hasClients || !sells || price < sold ? price : -1;
  const isHaulier = !sells && headings.some((text) => FOR_THE_ROAD.test(text));
  // Whoever lists his tenants or properties is paid the rent.
  const hasOpenDues = areDuesOpen(own);
  // "Kiracı Ali" over amounts beside sales is a flat that a shopkeeper lets.
  const namesTenant = headings.some(
    (text, column) => LANDLORD.test(text) && !(sells && holdsAmounts(below, column)),
  );
  const isLandlord = !hasOpenDues && (namesTenant || isPaidRents(own));
  const named = headings.flatMap((text, column) =>
    text &&
    !OF_MONTH.test(text) &&
    !isWayToPay(text.replace(/ tutari$/, '')) &&
    !HOLDS_MEASURES.test(text) &&
    !NO_KIND.test(
      withoutHome(hasRates ? text : rentOf(text, headings).replace(SIDES_BASE, '$1'))
        .replace(/ tutari$/, '')
        .replace(TOLD_BY_HEAD, '')
        .replace(DRIVEN, (driven) => (arePrices(below, column) ? '' : driven))
        // Of several flats each has a column.
        .replace(/^(?:(?:daire|kat|blok|no) ?\w{1,3}|\w blok) (?=(?:kira|aidat)(?:si|lari)?$)/, '')
        .replace(/.+/, (flat) => (isFlat(flat) ? '' : flat))
        .replace(/^toplam (?=(?:hasilat|ciro)$)/, '')
        .replace(/^toplam (?=(?:satis|gelir|gider|masraf|alis)(?:lar|ler|i)?$)/, (total) =>
          isLoneTotal(text, own) ? '' : total,
        )
        .replace(/^((?:kira|dukkan|magaza|is ?yeri|ofis|buro|depo)(?: ?\d{1,2})?) brut$/, '$1')
        // Without its tax, which stands beside it.
        .replace(/^(?:net )?kira(?: net)?$/, (net) =>
          headings.some((one) => /\bbrut\b/.test(one)) ? net : 'kira',
        )
        // The tax that was withheld from one's own rent or wages.
        .replace(/\bstopaj\w* (?=gideri$)/, '')
        .replace(/^brut (?=kira$)/, (gross) => (headings.some((one) => EARNED.test(one)) ? '' : gross))
        // Not what is withheld for the state.
        .replace(CHARGED, '$1')
        .replace(/^(?:kur|vade|fiyat) farki (geliri|gideri)$/, '$1')
        // Before returns and commissions it is what was sold, unless "Satış" stands beside it.
        .replace(/^brut ((?:satis|ciro|gelir)\w*)$/, (gross, sold) =>
          headings.includes(sold) ? gross : sold,
        ),
    ) &&
    !uncountedBy(text) &&
    !isGivenAway(text, headings) &&
    !(hasClients && FOR_OUTLAYS.test(text)) &&
    // Of a price it may have come, and beside sales it may be what was bought: only its user knows.
    !(text === 'alinan' && headings.some((one) => PRICE.test(one))) &&
    // The book is kept in lira.
    (currencyOfHeading(cellText(rows[headerRow]?.[column])) ?? 'TRY') === 'TRY' &&
    // "Satış tutarı" beside its base has the VAT in it.
    (SIDES_BASE.test(text) || !bases.has(kindNamed(text))) &&
    !matchColumn(text, false) &&
    // Of what an asset cost only the year's share is an expense.
    (!isOfAssets || text.includes('amortisman')) &&
    holdsAmounts(below, column) &&
    !holdsPhoneNumbers(below, column, text) &&
    !countsUp(below, column, text) &&
    !holdsWholeMeasures(below, column, text) &&
    !isCount(below, column, text) &&
    !isFactor(below, column, headings)
      ? [
          {
            column,
            heading: cellText(rows[headerRow]?.[column]),
            ...(hasOpenDues && DUES_OF_PLACE.test(text)
              ? { kind: null, category: 'diger' as const }
              : column === fee || isCommissionEarned(text)
                ? { kind: 'gelir' as const, category: null }
                : {
                    kind:
                      TURNOVER.test(text.replace(/ tutari$/, '')) ||
                      isFlat(text) ||
                      (isHaulier && FREIGHT.test(text)) ||
                      (isLandlord && RENT_PAID.test(rentOf(text)))
                        ? ('gelir' as const)
                        : sells && FREIGHT.test(text)
                          ? ('gider' as const)
                          : kindOfColumn(text),
                    // A jeweller and a garage are paid for theirs.
                    category:
                      text === 'iscilik' || MAY_BE_RECEIVED.test(text)
                        ? null
                        : synonymLookup(CATEGORY_SYNONYMS, text),
                  }),
          },
        ]
      : [],
  );
  const prices = new Set(headings.map((_, column) => receivedOf(below, column, headings)));
  const priced = named.map((one) =>
    prices.has(one.column) && !one.kind ? { ...one, kind: 'gelir' as const, category: null } : one,
  );
  const taken = withTakings(below, priced, headings, rows[headerRow] ?? []);
  const parts = withoutPartners(below, withoutSplit(below, taken, headings)).filter(
    (one) =>
      (isFlat(headings[one.column]) || !isLeftOf(below, one, named, headings)) &&
      !isInstalment(below, one, headings) &&
      !isPaidPart(below, one, named, headings) &&
      !isTillBalance(below, one, headings),
  );
  const candidates = toldByResult(
    below,
    toldByTotals(below, withNamedTotals(rows, headerRow, parts), headings),
    headings,
  );
  if (!candidates.some(isKnown)) return [];
  // What the list's own bills come to stands in rows that name nobody.
  const isPaidBy = (payer: RegExp, { column }: { column: number }) =>
    // Of a flat's rent an agent or a bank keeps it.
    !/\bkomisyon\w*(?: gideri)?$/.test(headings[column] ?? '') &&
    below.some(
      (row) =>
        !row.some(namesTotal) &&
        !(numberIn(row[column]) ?? ZERO).isZero() &&
        headings.some(
          (heading, at) =>
            payer.test(heading) &&
            // "Daire 1" isn't a column of names, nor "Öğrenci sayısı".
            !/\d|\b(?:sayi|aded|mevcu)/.test(heading) &&
            cellText(row[at]) &&
            !candidates.some((other) => other.column === at),
        ),
    );
  const isOneSided = candidates.every(({ kind }) => !kind);
  const isOpenDues = ({ column }: KindColumn) => hasOpenDues && DUES_OF_PLACE.test(headings[column] ?? '');
  const earned = candidates.filter(
    (one) => isIncome(one) && !isAdded(one) && headings[one.column] !== 'aidat',
  );
  const ownersCosts = earned.every(({ column }) => RENT.test(headings[column] ?? ''))
    ? candidates.filter(
        (one) =>
          earned.length &&
          !one.isProven &&
          !isIncome(one) &&
          !USED_BY_TENANT.test(headings[one.column] ?? ''),
      )
    : [];
  const found: KindColumn[] = [];
  const mayBeLet = new Set<number>();
  for (const one of candidates) {
    const before = found.at(-1);
    // "Kermes" behind "Aidat" was received, too, and "Hizmet" before "Ürün satışı"; "Yıkama" behind "Gelir" was not.
    const beside = before ?? candidates.find(isKnown);
    const isOwners = ownersCosts.includes(one);
    const goesOn =
      !one.category &&
      !isOwners &&
      !PLAIN_COST.test(headings[one.column] ?? '') &&
      !/^(?:kasadan |odemeler$|tediye|cikis|cikan)/.test(headings[one.column] ?? '') &&
      // Beside what it sold in all stands what a shop bought: its flour, its wholesaler.
      !(isOrdinaryCost(headings[one.column] ?? '') && beside && isOfTrade(beside)) &&
      // A turnover has all that was earned.
      !(beside && TURNOVER.test(headings[beside.column] ?? '')) &&
      beside &&
      isIncome(beside) &&
      !isPlain(beside) &&
      // Behind a day's takings stands what was spent.
      !TAKEN_BY.test(headings[beside.column] ?? '');
    const isReadAsCost = one.heading.endsWith(READ_AS_COST);
    const isReceived =
      !isOwners &&
      !isReadAsCost &&
      !(SHARED.test(headings[one.column] ?? '') && PLAIN_COST.test(headings[one.column] ?? '')) &&
      isPaidBy(PAYER, one);
    const ownKind = isReceived || goesOn ? ('gelir' as const) : ('gider' as const);
    // A flat's late charge and its share of an expense are received as well, unless what is left of the row proves a cost.
    const isTheirs =
      !one.isProven &&
      !isReadAsCost &&
      isPaidBy(MEMBER, one) &&
      !isPlain(one) &&
      !/\b(?:alis|alim|odeme)/.test(headings[one.column] ?? '');
    // No asset is bought as a "Demirbaş payı".
    const isShare =
      (one.kind === 'demirbas' && /\b(?:payi|katilim\w*|avansi)$/.test(headings[one.column] ?? '')) ||
      // Nor does a building pay an advance for fuel beside the dues that it collects.
      (one.category !== 'personel' &&
        headings.some((text) => /^aidat/.test(text)) &&
        /\bavansi$/.test(headings[one.column] ?? ''));
    const told = (isTheirs && one.kind) || isShare ? 'gelir' : one.kind;
    const next = candidates.find((other) => other.column > one.column && !isAdded(other));
    // A canteen's rent between gifts and a fair is received like them.
    const isBehindIncome = one.category === 'kira' && !told && before !== undefined && isIncome(before);
    const isOfClub =
      isBehindIncome &&
      LET_BY_CLUB.test(headings[one.column] ?? '') &&
      DUES.test((headings[before.column] ?? '').replace(/ gelir(?:i|leri)$/, ''));
    // Beside his own shop somebody may let a flat; whose own home he rents is asked apart.
    const isOfHome = one.category === 'kira' && !told && LET_BY_TRADER.test(headings[one.column] ?? '');
    const isRent =
      isOfHome ||
      (isBehindIncome && next !== undefined && isIncome(next)) ||
      (isOfClub &&
        (DUES.test(headings[before.column] ?? '') || LET_BY_OWNER.test(headings[one.column] ?? '')));
    // Its hall may be hired or let.
    if (isOfClub && !isRent) mayBeLet.add(one.column);
    // A landlord's flat owes dues, a doctor his chamber, and a shop gives to its school.
    const isOwedBesides =
      !one.isProven &&
      !isReceived &&
      isIncome(one) &&
      DUES.test(headings[one.column] ?? '') &&
      (candidates.some(({ column }) => isFlat(headings[column])) ||
        headings.some(
          (text, at) =>
            (at < one.column || TRADE.test(text)) &&
            !DUES.test(text.replace(/ geliri$/, '')) &&
            /\bkira(?:ci|si|lari)?$|\b(?:gelir(?:i|ler|leri)?|satis\w*|hasilat\w*|ciro)$/.test(text),
        ));
    const isGuessed =
      isRent ||
      (!one.isProven && isFlat(headings[one.column])) ||
      // Invoices that were issued, or goods that a customer owes.
      /^(?:verilen|giden)$/.test(headings[one.column] ?? '') ||
      isOwedBesides ||
      (isReceived && ownersCosts.length > 0 && !RENT.test(headings[one.column] ?? '')) ||
      (goesOn && !told && !/^hizmet\b/.test(headings[one.column] ?? ''));
    found.push({
      ...one,
      kind: told ?? (isOneSided ? null : isRent ? 'gelir' : ownKind),
      ...(isGuessed && { isGuessed: true as const }),
      ...(!told &&
        !isOneSided &&
        !isReceived &&
        !goesOn &&
        !(ADVERTISED.test(headings[one.column] ?? '') && beside && isAllSoldOrSpent(beside)) &&
        // What stands beside a patient's fee may be paid for him: "SGK ödemesi" is hardly a premium there.
        (!one.category ||
          FEE.test(headings[one.column] ?? '') ||
          isPaidBy(CLIENT, one) ||
          (/^sgk\b.*\bodeme/.test(headings[one.column] ?? '') &&
            headings.some((text) => PATIENTS.test(text)))) &&
        !PLAIN_COST.test(headings[one.column] ?? '') && { isAssumed: true as const }),
      // Rent is what a landlord earns, and nobody else.
      ...(isOneSided &&
        one.category &&
        (isOpenDues(one)
          ? !headings.some((text) => ROW_TOTAL.test(text))
          : one.category !== 'kira' ||
            candidates.some((other) => other.category !== 'kira' && !isOpenDues(other))) &&
        !isReceived && { isLikeCost: true as const }),
    });
  }
  const kept = found.filter((one) => !isTotal(below, one, found) && !isWithVat(below, one, found, headings));
  const counted = kept.filter(
    (one) =>
      // The rents of three flats and a shop easily make each other.
      (isFlat(headings[one.column]) || !isDifference(below, one, kept)) &&
      (isFlat(headings[one.column]) || !isRunningSum(below, one, kept)) &&
      !isRest(below, one, kept),
  );
  const all = [...counted, ...returnedColumns(rows, headerRow, counted)];
  const apart = all.filter((one) => !isSumOf(below, one, all));
  const isOrdinary = ({ column }: KindColumn) => isOrdinaryCost(headings[column] ?? '');
  // What is left stands behind all costs.
  const isBeforeCost = ({ column }: KindColumn) =>
    counted.some((one) => one.column > column && !isIncome(one) && !isPlain(one));
  // Beside all that was earned "Yemek" is what was eaten, not sold: unless other columns may be parts of the turnover, as
  // "İçecek" is that makes it with "Yemek", or the costs have a column of their own.
  const isUsedBeside = (income: RegExp, used: readonly RegExp[]) =>
    apart.every((one) => !one.isAssumed || used.some((name) => name.test(headings[one.column] ?? ''))) &&
    candidates.every((one) => {
      const heading = headings[one.column] ?? '';
      // Who sells flour may sell yeast as well.
      return !isIncome(one) || isAdded(one) || (income.test(heading) && !USED_UP.test(heading));
    });
  const areCosts =
    (candidates.some(
      (one) => isIncome(one) && !isAdded(one) && (isPlain(one) || TURNOVER.test(headings[one.column] ?? '')),
    ) ||
      // "Ekmek satışı" says what was sold, "Un" doesn't; nor does a building sell its lift. "Kahve" beside "Çay satışı" may be.
      isUsedBeside(SAYS_SOLD, [USED_UP]) ||
      isUsedBeside(NOTHING_SOLD, [USED_UP, SERVED])) &&
    apart.every((one) => (!one.isAssumed || isOrdinary(one)) && (isIncome(one) || !isPlain(one))) &&
    kept.every((one) => isIncome(one) || counted.includes(one) || !(isOrdinary(one) || isBeforeCost(one)));
  const told = areCosts ? apart.map(({ isAssumed: _, ...one }) => one) : apart;
  return told.map((one) => (mayBeLet.has(one.column) ? { ...one, isAssumed: true as const } : one));
}
