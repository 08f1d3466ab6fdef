// The sheet of a cash account: its debit is money that came in, its credit money that went out.
import { currencyOfHeading } from '../../../../kur/heading-currency.ts';
import { type Decimal, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText, readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { BOOK_IMPORT_DETECTION, datedHeadingsOf, layoutOf } from '../headings/layout.ts';
import { isIncome, withColumns } from '../kinds/kind-column.ts';
import { kindColumns } from '../kinds/kind-columns.ts';
import { holdsAmounts } from '../kinds/measures.ts';

const DEBIT = /^borc(?: tutari?)?(?: tl)?$/;
const CREDIT = /^alacak(?: tutari?)?(?: tl)?$/;
const BALANCE = /^(?:borc )?bakiye(?:si)?(?: tl)?$/;

const CASH = /(?<!\byazar )\bkasa(?:si|nin)?\b/;
/** Accounts whose balance grows with debit, too, and whose debit is no money. */
const OTHER_ACCOUNT =
  /\b(?:cari|musteri\w*|alici\w*|satici\w*|tedarikci\w*|ortak\w*|personel|gider\w*|stok\w*|kdv|ekstre\w*|mutabakat\w*|(?!100\b)[1-7]\d\d)\b/;
/** What a patient owes and paid stands on a sheet like that of cash. */
const CLIENT = /^(?:hasta|musteri|muvekkil|danisan|ogrenci)(?: adi.*| ismi)?$/;
/** Who owes rent or dues: these count once they are paid. */
const TENANT = /^(?:daire|bagimsiz bolum|(?:kat )?malik|sakin|uye(?! is ?yeri)|kiraci)/;
const PARTY = new RegExp(`${TENANT.source}|^(?:cari|firma|unvan|hesap adi|adi? soyadi?|isim)`);
/** A customer who pays is credited. */
const RECEIVED = /\btahsil|\bgelen\b/;

interface Line {
  described: string;
  /** Whom the row names; none where the list has no such column. */
  party: string | null;
  debit: Decimal;
  credit: Decimal;
  balance: Decimal | null;
}

/** With which side the balance grows from line to line; none where it doesn't tell. */
function growingSide(lines: readonly Line[]): 'debit' | 'credit' | null {
  const steps = lines.flatMap(({ debit, credit, balance }, at) => {
    const before = lines[at - 1]?.balance;
    const moved = debit.minus(credit);
    return before && balance && !moved.isZero() ? [{ moved, grown: balance.minus(before) }] : [];
  });
  if (!steps.length) return null;
  if (steps.every(({ moved, grown }) => grown.eq(moved))) return 'debit';
  return steps.every(({ moved, grown }) => grown.eq(moved.neg())) ? 'credit' : null;
}

const FEWEST_SETTLED = 2;
const PAYS = /\b(?:odeme|odendi|havale|eft)/;

/** Who is credited was debited as well: a till pays others than those who pay it. Of one person's account each payment leaves nothing. */
function isOfPersons(lines: readonly Line[]): boolean {
  const credited = lines.filter(({ credit }) => credit.gt(ZERO));
  const debited = new Set(lines.flatMap(({ debit, party }) => (debit.gt(ZERO) ? [party] : [])));
  if (credited.some(({ party }) => party !== null))
    return credited.every(({ party }) => party && debited.has(party));
  return (
    credited.length >= FEWEST_SETTLED &&
    credited.every(({ balance, described }) => balance?.isZero() && PAYS.test(described))
  );
}

/** Invoices that are debited, and money for nothing that is credited: a customer who pays them. */
function isOfInvoices(lines: readonly Line[]): boolean {
  const credited = lines.filter(({ credit }) => credit.gt(ZERO));
  return (
    lines.some(({ debit, described }) => debit.gt(ZERO) && /\bfatura/.test(described)) &&
    credited.every(({ described }) => PAYS.test(described) && !isOrdinaryCost(described))
  );
}

function isCash(titles: readonly string[], lines: readonly Line[]): boolean {
  const side = growingSide(lines);
  const isOther = titles.some((title) => OTHER_ACCOUNT.test(title) || CLIENT.test(title));
  if (titles.some((title) => CASH.test(title) && !OTHER_ACCOUNT.test(title))) return side !== 'credit';
  // Cash is never less than nothing, and both comes and goes.
  return (
    side === 'debit' &&
    !isOther &&
    !isOfPersons(lines) &&
    !isOfInvoices(lines) &&
    lines.some(({ debit }) => debit.gt(ZERO)) &&
    lines.some(({ credit }) => credit.gt(ZERO)) &&
    lines.every(({ balance }) => !balance?.isNegative()) &&
    !lines.some(({ credit, described }) => credit.gt(ZERO) && RECEIVED.test(described))
  );
}

const ORDER = /^siparis(?: \w+)? (?:no|numarasi)$/;
const SOLD = /\bsatis\b/;
const CHARGED = /\b(?:komisyon|kargo|hizmet bedeli)\b/;

/** A marketplace credits what was sold through it, and debits what it keeps. */
const isOfMarketplace = (lines: readonly Line[]): boolean =>
  lines.some(({ described, credit }) => credit.gt(ZERO) && SOLD.test(described)) &&
  lines.some(({ described, debit }) => debit.gt(ZERO) && CHARGED.test(described)) &&
  !lines.some(({ described, debit }) => debit.gt(ZERO) && SOLD.test(described));

/** Names the sides of a cash account by what they are, and makes one of a marketplace's; of other accounts only the user knows. */
export function withCashSides(sheet: SheetData): SheetData {
  const { name, rows } = sheet;
  const placesIn = (row: Row) => {
    const texts = Array.from(row, normalizeImportText);
    const [debit = -1, credit = -1, balance = -1] = [DEBIT, CREDIT, BALANCE].map((pattern) =>
      texts.findIndex((text) => pattern.test(text)),
    );
    return { debit, credit, balance };
  };
  const headerRow = rows.slice(0, BOOK_IMPORT_DETECTION.maxScanRows).findIndex((row) => {
    const { debit, credit } = placesIn(row);
    return debit >= 0 && credit >= 0;
  });
  const headings = rows[headerRow] ?? [];
  const { date, amount } = layoutOf(headings, headerRow).mapping;
  if (date === undefined || amount !== undefined) return sheet;
  const { debit, credit, balance } = placesIn(headings);
  const numberIn = (row: Row, column: number) => readNumber(row[column] ?? null).value;
  const party = headings.findIndex((heading) => PARTY.test(normalizeImportText(heading)));
  const lines = rows.slice(headerRow + 1).flatMap((row) =>
    readDate(row[date] ?? null) && !row.some(namesTotal)
      ? [
          {
            // "Tahsilat" may stand in a column of types.
            described: normalizeImportText(row.filter((cell) => typeof cell === 'string').join(' ')),
            party: party < 0 ? null : normalizeImportText(row[party]),
            debit: numberIn(row, debit) ?? ZERO,
            credit: numberIn(row, credit) ?? ZERO,
            balance: numberIn(row, balance),
          },
        ]
      : [],
  );
  const clients = headings.filter((heading) => CLIENT.test(normalizeImportText(heading)));
  const titles = [name, ...clients, ...rows.slice(0, headerRow).flat()].map(normalizeImportText);
  if (headings.some((heading) => ORDER.test(normalizeImportText(heading))) && isOfMarketplace(lines))
    return withColumns(
      { ...sheet, rows: rows.with(headerRow, headings.with(debit, null).with(credit, null)) },
      headerRow,
      [
        {
          heading: 'Tutar',
          cellOf: (row) => (numberIn(row, credit) ?? ZERO).minus(numberIn(row, debit) ?? ZERO).toNumber(),
        },
      ],
    );
  if (isCash(titles, lines))
    return { ...sheet, rows: rows.with(headerRow, headings.with(debit, 'Giriş').with(credit, 'Çıkış')) };
  if (!TENANT.test(normalizeImportText(headings[party])) || !isOfPersons(lines)) return sheet;
  const paid = headings.with(credit, 'Tutar');
  // It is that of the debts, not of what was paid.
  const named = balance < 0 ? paid : paid.with(balance, 'Kalan Borç');
  return { ...sheet, rows: rows.with(headerRow, named) };
}

const PUT_IN = /^(?:hesaba |para )?(?:yatan|yatirilan|yatirma)(?: (?:tutar|para)i?)?$/;
const TAKEN_OUT = /^(?:hesaptan |para )?(?:cekilen|cekme)(?: (?:tutar|para)i?)?$/;
const OF_ACCOUNT = /\b(?:tarih\w*|valor|no|numarasi|sira|kod\w*|saat|sube|bakiye|kalan)\b/;

/** "Yatan" and "Çekilen" are an account's two sides; beside a shop's takings one of them is what it brought to its bank. */
export function withAccountSides(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = rows[headerRow] ?? [];
  const texts = Array.from(headings, normalizeImportText);
  const [received, spent] = [PUT_IN, TAKEN_OUT].map((side) => texts.findIndex((text) => side.test(text)));
  if (received === undefined || spent === undefined || Math.min(received, spent) < 0) return sheet;
  const below = rows.slice(headerRow + 1);
  const isOther = (text: string, column: number) =>
    text && column !== received && column !== spent && !OF_ACCOUNT.test(text) && holdsAmounts(below, column);
  return texts.some(isOther)
    ? sheet
    : { ...sheet, rows: rows.with(headerRow, headings.with(received, 'Giriş').with(spent, 'Çıkış')) };
}

const ACCOUNT_SIDE =
  /^(?!toplam)(\w+(?: \w+){0,2}) (?:(giris|giren|gelen)|cikis|cikan|giden)(?:i|ler)?(?: (?:tutar|para)i?)?$/;
const OWN_ACCOUNT = /\b(?:kasa|nakit|banka\w*|\w+bank|pos|hesa[bp]\w*)\b/;

/** Adds up what came in and went out where cash and each bank have two columns; what only moved between them is neither. */
export function withAccountsSummed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const sidesIn = (row: Row) =>
    Array.from(row, (cell, column) => {
      const isForeign = (currencyOfHeading(cellText(cell)) ?? 'TRY') !== 'TRY';
      const [, account, isIn] = (!isForeign && ACCOUNT_SIDE.exec(normalizeImportText(cell))) || [];
      return account ? [{ column, account, isIn: Boolean(isIn) }] : [];
    }).flat();
  const isOfAccounts = (row: Row) => {
    const accounts = Map.groupBy(sidesIn(row), ({ account }) => account);
    return (
      accounts.size > 1 &&
      [...accounts.keys()].some((account) => OWN_ACCOUNT.test(account)) &&
      [...accounts.values()].every((own) => own.length === 2 && own.some(({ isIn }) => isIn))
    );
  };
  const headerRow = rows.slice(0, BOOK_IMPORT_DETECTION.maxScanRows).findIndex(isOfAccounts);
  if (headerRow < 0) return sheet;
  const headings = rows[headerRow] ?? [];
  const sides = sidesIn(headings);
  const sumOf = (row: Row, isIn: boolean) =>
    sides
      .filter((side) => side.isIn === isIn)
      .reduce((sum, { column }) => sum.plus(readNumber(row[column] ?? null).value ?? ZERO), ZERO);
  const movedIn = (row: Row, isIn: boolean) => {
    const moved = sumOf(row, isIn);
    return moved.isZero() || (moved.eq(sumOf(row, !isIn)) && !row.some(namesTotal)) ? null : moved.toNumber();
  };
  const named = sides.reduce<Row>((given, { column }) => given.with(column, null), headings);
  return withColumns({ ...sheet, rows: rows.with(headerRow, named) }, headerRow, [
    { heading: 'Giriş', cellOf: (row) => movedIn(row, true) },
    { heading: 'Çıkış', cellOf: (row) => movedIn(row, false) },
  ]);
}

const PAID = /^(?:yapilan |toplam )?(?:odenen|odeme)(?:ler)?(?: (?:tutar|para)i?)?$/;
const IN_TILL = /\b(?:kasa(?:da|daki|si)?|elde(?:ki)?)\b/;
/** Nobody owes the rest of it. */
const OF_DAY = /^(?:toplam |gunluk )?(?:ciro|hasilat)$|^gunluk satis(?:lar)?$|^z (?:raporu|toplami)$/;
const LEFT = /^(?:gunluk )?kalan$/;

/** "Ödenen" was spent where the till holds so much less: what somebody paid of a price would be in it. */
export function withPaidFromTill(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = rows[headerRow] ?? [];
  const texts = Array.from(headings, normalizeImportText);
  const paid = texts.findIndex((text) => PAID.test(text));
  const isOfDays =
    layoutOf(headings, headerRow).mapping.counterparty === undefined &&
    texts.some((text) => OF_DAY.test(text));
  const tills = texts.flatMap((text, column) =>
    IN_TILL.test(text) || (isOfDays && LEFT.test(text)) ? [column] : [],
  );
  if (paid < 0 || !tills.length) return sheet;
  const days = rows.slice(headerRow + 1).filter((row) => row.some(cellText) && !row.some(namesTotal));
  const amountIn = (row: Row | undefined, column: number) => readNumber(row?.[column] ?? null).value ?? ZERO;
  const amounts = texts.flatMap((_, column) =>
    column !== paid && holdsAmounts(days, column) && !days.some((row) => readDate(row[column] ?? null))
      ? [column]
      : [],
  );
  /** What came in where the till has it less what was paid, and perhaps less a third column. */
  const receivedIn = (till: number): number | undefined => {
    const beside = amounts.filter((column) => column !== till);
    const left = days.map((row) => amountIn(row, till));
    // On its first day a till may have what was there before; of two days both have to fit.
    const grown = left.map((value, at) =>
      at || left.length <= 2 ? value.minus(left[at - 1] ?? ZERO) : null,
    );
    return beside.find((received) =>
      [-1, ...beside].some(
        (spent) =>
          spent !== received &&
          [left, grown].some((proof) =>
            days.every((row, at) => {
              const rest = amountIn(row, received).minus(amountIn(row, spent)).minus(amountIn(row, paid));
              return proof[at]?.eq(rest) ?? true;
            }),
          ),
      ),
    );
  };
  const till = tills.find((column) => receivedIn(column) !== undefined);
  const received = receivedIn(till ?? -1);
  if (till === undefined || !days.some((row) => amountIn(row, paid).gt(ZERO))) return sheet;
  // Beside other costs it may be how much of them the till has paid.
  const hasCosts = kindColumns(rows, headerRow).some(
    (one) => !isIncome(one) && one.column !== paid && one.column !== received,
  );
  const name = hasCosts ? 'Kasadan Ödenen' : 'Gider';
  // No customer owes it.
  const named = headings.with(paid, name).with(till, 'Kasa Kalan');
  return { ...sheet, rows: rows.with(headerRow, named) };
}
