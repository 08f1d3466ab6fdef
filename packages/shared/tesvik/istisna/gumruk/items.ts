/*
 * Weighs what each item of a customs file was approved for against its declaration lines and
 * events. judgeItems groups lines and events by item id, reduces each item to an ItemResult, and
 * derives blockers, warnings and the tax on off-purpose goods from those results. The functions
 * keep no state between calls and sort copies, so their inputs stay as they were. Dates are
 * compared as text, so they need a form whose text order is the order of days.
 */
import { Decimal, HUNDRED, toMoney, ZERO } from '../../../money/decimal.ts';
import { formatDate } from '../../../text/dates.ts';
import { formatNumber } from '../../../text/display.ts';
import { toTurkishLower } from '../../../text/folding.ts';
import { topla } from '../../../vergi/hesap/arithmetic.ts';
import type { ItemResult, OffPurpose } from './evaluation.ts';
import {
  declarationName,
  type GumrukEventData,
  type GumrukFileData,
  type GumrukItemData,
  type GumrukLineData,
} from './file-data.ts';
import { dayAheadOfImports, effectiveApprovedQty, qtyText, sumOfQty } from './quantities.ts';
import {
  GUMRUK_TAX_KINDS,
  GUMRUK_TRACKED_KINDS,
  type GumrukEventKind,
  type GumrukTaxKind,
} from './vocabulary.ts';

/**
 * A currency missing on either side isn't a difference: such a line is treated as being in the
 * item's currency.
 */
const differ = (line: GumrukLineData, item: GumrukItemData) =>
  Boolean(line.currency && item.currency && line.currency !== item.currency);

/**
 * What the approved value has left. Values of different currencies can't be set against each other, and a revision tells
 * the new quantity alone.
 */
function balanceValueOf(
  item: GumrukItemData,
  lines: readonly GumrukLineData[],
  effectiveQty: Decimal | null,
): Decimal | null {
  if (item.approvedQty && effectiveQty && !effectiveQty.equals(item.approvedQty)) return null;
  // A line without a value or in another currency drops out here, so the count below falls short
  // and the balance becomes null instead of silently omitting an amount.
  const values = lines.flatMap((line) => (line.value && !differ(line, item) ? [line.value] : []));
  return item.approvedValue && values.length === lines.length
    ? item.approvedValue.minus(topla(values))
    : null;
}

function compareUnitValues(
  item: GumrukItemData,
  lines: readonly GumrukLineData[],
): Pick<ItemResult, 'unitValueDiffRatio' | 'valueNotes'> {
  const { approvedQty, approvedValue, currency } = item;
  const valueNotes: string[] = [];
  let unitValueDiffRatio: Decimal | null = null;
  // Zero is ruled out for both because each ends up in a divisor: the quantity in the approved
  // unit value, the value in the ratio.
  if (!approvedQty || approvedQty.isZero() || !approvedValue || approvedValue.isZero())
    return { unitValueDiffRatio, valueNotes };
  const approved = approvedValue.dividedBy(approvedQty);
  for (const line of lines) {
    const { value, qty } = line;
    if (!value || qty.isZero()) continue;
    const name = `Beyanname ${declarationName(line)}`;
    if (differ(line, item)) {
      valueNotes.push(
        `${name}: para birimi ${line.currency}, belge para birimi ${currency}; birim değer karşılaştırılamadı.`,
      );
      continue;
    }
    const unit = value.dividedBy(qty);
    // An approved 1000 for 10 units is 100 each; a line of 550 for 5 units is 110 each, so the
    // ratio is 0.1 and the note says 10 %. Each comparable line overwrites the ratio, while the
    // notes gather every line that differs.
    unitValueDiffRatio = unit.minus(approved).dividedBy(approved);
    if (!unitValueDiffRatio.isZero())
      valueNotes.push(
        `${name}: birim değer ${formatNumber(unit)} ${line.currency ?? ''}, belgedeki birim değer ${formatNumber(approved)} ${currency ?? ''} (fark ${formatNumber(unitValueDiffRatio.times(HUNDRED))} %).`,
      );
  }
  return { unitValueDiffRatio, valueNotes };
}

interface Concerns {
  blockers: string[];
  warnings: string[];
}

function concernsOf(
  { label, balanceQty, overImport, unaccountedQty, importedQty, offPurposeQty }: ItemResult,
  closed: boolean,
): Concerns {
  const name = `"${label}"`;
  const warnings: string[] = [];
  // On an open file the same gap raises no warning here; usageStage shows it as an incomplete
  // stage.
  if (closed && unaccountedQty.greaterThan(0) && importedQty.greaterThan(0))
    warnings.push(
      `${name}: ${qtyText(unaccountedQty)} birim ithal edildi ama kullanım, iade ya da amaç dışı kullanım olayıyla izlenmedi.`,
    );
  // Below zero, more was used or disposed of than came in. The separate zero test keeps a signed
  // zero from raising a warning.
  if (unaccountedQty.isNegative() && !unaccountedQty.isZero())
    warnings.push(
      `${name}: kullanıma alınan ya da elden çıkarılan miktar ithal edileni ${qtyText(unaccountedQty.abs())} birim aşıyor; beyanname ve olay kayıtlarını kontrol edin.`,
    );
  if (offPurposeQty.greaterThan(0))
    warnings.push(
      `${name}: ${qtyText(offPurposeQty)} birim amaç dışı kullanım / devir olarak kayıtlı; muafiyetin geri alınması gündeme gelir (yaptırım kapsamı doğrulanamadı).`,
    );
  return {
    blockers:
      overImport && balanceQty
        ? [
            `${name} için ithal edilen miktar belgedeki onaylı miktarı aşıyor (bakiye ${qtyText(balanceQty)}).`,
          ]
        : [],
    warnings,
  };
}

/** A declaration that was moved to a later day leaves what had become of its goods before they were there. */
const aheadOfImports = (
  { label }: GumrukItemData,
  lines: readonly GumrukLineData[],
  events: readonly GumrukEventData[],
): string[] =>
  GUMRUK_TRACKED_KINDS.flatMap(({ kinds, label: what }) => {
    const imports = lines.map(({ declarationDate: date, qty }) => ({ date, qty }));
    const ahead = dayAheadOfImports(
      events.filter(({ kind }) => kinds.includes(kind)),
      imports,
    );
    // The excess is told here when some import is dated later. Without one, the totals themselves
    // exceed the imports, and concernsOf already warns through the negative unaccountedQty.
    return ahead && imports.some(({ date }) => date > ahead.date)
      ? `"${label}": ${toTurkishLower(what)}, ${formatDate(ahead.date)} tarihine kadar ithal edilen miktarı (${qtyText(ahead.imported)}) aşıyor; olay ve beyanname tarihlerini kontrol edin.`
      : [];
  });

const FORGONE_NOTE =
  'Muaf tutulan verginin amaç dışı miktara düşen payıdır; ceza, faiz ve yaptırım kapsamı hesaplanmaz.';
const FORGONE_PARTIAL_NOTE =
  'Muaf işaretlenen bazı satırların tahakkuku girilmedi; vazgeçilen vergi eksik olabilir.';

/**
 * In owedOn both kinds take goods and their share of the waived tax out of the pool, but just
 * 'amac_disi' adds that share to what is owed.
 */
const LEAVES: readonly GumrukEventKind[] = ['amac_disi', 'iade_ihrac'];

/**
 * Of a tax waived on imports, what falls on those that were sold off purpose. Whatever leaves takes its share of what is
 * there that day: of nothing is tax owed twice, and all of it once everything is sold.
 */
function owedOn(
  kind: GumrukTaxKind,
  lines: readonly GumrukLineData[],
  events: readonly GumrukEventData[],
): Decimal {
  const imports = lines.toSorted((a, b) => a.declarationDate.localeCompare(b.declarationDate));
  // qty and waived describe the pool of goods present so far, and next is the first import that
  // hasn't joined it. arrive moves next forward only, so no line enters twice.
  let [next, qty, waived, owed] = [0, ZERO, ZERO, ZERO];
  const arrive = (isHere: (line: GumrukLineData) => boolean) => {
    for (let line = imports[next]; line && isHere(line); line = imports[++next]) {
      const { assessed, exempt } = line.taxes[kind];
      qty = qty.plus(line.qty);
      // Goods join the pool even when their tax wasn't waived, which lowers the waived tax per
      // unit. A missing assessment adds zero, and offPurposeOf then attaches the partial note.
      if (exempt === 'evet') waived = waived.plus(assessed ?? ZERO);
    }
  };
  const leaving = events
    .filter((event) => LEAVES.includes(event.kind))
    .toSorted((a, b) => a.date.localeCompare(b.date));
  for (const { kind: reason, date, qty: left } of leaving) {
    arrive(({ declarationDate }) => declarationDate <= date);
    const wanted = left ?? ZERO;
    // Its declaration was moved to a later day.
    arrive(() => qty.lessThan(wanted));
    // Capped at the pool, so events beyond all imports can't owe more than was waived. An empty
    // pool gives zero here, and the skip below then avoids dividing by it.
    const gone = Decimal.min(wanted, qty);
    if (gone.isZero()) continue;
    // With 10 units and 100 waived, selling 4 owes 40 and leaves 6 units with 60. Returning 3
    // removes 30 without owing it, and selling the last 3 owes 30 more, 70 in all.
    const part = waived.times(gone).dividedBy(qty);
    if (reason === 'amac_disi') owed = owed.plus(part);
    [qty, waived] = [qty.minus(gone), waived.minus(part)];
  }
  return toMoney(owed);
}

/** The tax that was waived on what didn't serve research. */
function offPurposeOf(
  { id, label, offPurposeQty }: ItemResult,
  lines: readonly GumrukLineData[],
  events: readonly GumrukEventData[],
): OffPurpose {
  const forgone: OffPurpose['forgone'] = {};
  for (const kind of GUMRUK_TAX_KINDS) {
    const owed = owedOn(kind, lines, events);
    // Kinds with nothing owed get no key, so readers of forgone must expect missing entries.
    if (!owed.isZero()) forgone[kind] = owed;
  }
  const partial = lines.some(({ taxes }) =>
    GUMRUK_TAX_KINDS.some((kind) => taxes[kind].exempt === 'evet' && !taxes[kind].assessed),
  );
  return {
    itemId: id,
    label,
    qty: offPurposeQty,
    forgone,
    note: partial ? `${FORGONE_NOTE} ${FORGONE_PARTIAL_NOTE}` : FORGONE_NOTE,
  };
}

function itemResult(
  item: GumrukItemData,
  lines: readonly GumrukLineData[],
  events: readonly GumrukEventData[],
  today: string,
): ItemResult {
  const { id, label, approvedQty } = item;
  const became = (wanted: GumrukEventKind) => sumOfQty(events.filter(({ kind }) => kind === wanted));
  const importedQty = sumOfQty(lines);
  const [putToUse, offPurposeQty, returnedQty] = [
    became('kullanimda'),
    became('amac_disi'),
    became('iade_ihrac'),
  ];
  // What is sold or returned leaves the use.
  const leftQty = importedQty.minus(offPurposeQty).minus(returnedQty);
  // With 10 imported, 8 put to use and 3 sold, 7 remain and usedQty is 7, not 8. The outer maximum
  // keeps it at zero when more left than was imported.
  const usedQty = Decimal.max(ZERO, Decimal.min(putToUse, leftQty));
  const effectiveQty = effectiveApprovedQty(item, events, today);
  // Without an approved quantity the balance is null, and overImport then stays false. Below zero,
  // it is the amount imported in excess.
  const balanceQty = effectiveQty?.minus(importedQty) ?? null;
  // unaccountedQty also loses whatever was put to use beyond the imports, as the cap on usedQty
  // would hide it: 10 imported and 12 put to use gives 10 - 10 - 2 = -2.
  return {
    id,
    label,
    approvedQty,
    effectiveQty,
    importedQty,
    usedQty,
    offPurposeQty,
    returnedQty,
    balanceQty,
    balanceValue: balanceValueOf(item, lines, effectiveQty),
    unaccountedQty: leftQty.minus(usedQty).minus(Decimal.max(ZERO, putToUse.minus(importedQty))),
    overImport: balanceQty?.lessThan(ZERO) ?? false,
    ...compareUnitValues(item, lines),
  };
}

/** The balance of every item, and what its imports and events ask of the reader. */
export function judgeItems({ items, lines, events, today, closed }: GumrukFileData) {
  const linesOf = Map.groupBy(lines, ({ itemId }) => itemId);
  const eventsOf = Map.groupBy(events, ({ itemId }) => itemId);
  const recordsOf = ({ id }: GumrukItemData) => [linesOf.get(id) ?? [], eventsOf.get(id) ?? []] as const;
  const results = items.map((item) => itemResult(item, ...recordsOf(item), today));
  const concerns = results.map((result) => concernsOf(result, closed));
  return {
    items: results,
    blockers: concerns.flatMap(({ blockers }) => blockers),
    warnings: [
      ...concerns.flatMap(({ warnings }) => warnings),
      ...items.flatMap((item) => aheadOfImports(item, ...recordsOf(item))),
    ],
    offPurpose: results
      .filter(({ offPurposeQty }) => offPurposeQty.greaterThan(0))
      .map((result) => offPurposeOf(result, linesOf.get(result.id) ?? [], eventsOf.get(result.id) ?? [])),
  };
}
