// Reads a staff list from a spreadsheet. Its own sums tell what its columns hold. A cell that can't be read leaves its
// row out, as does whatever hides somebody's gross pay of the month; neither ever becomes an amount.

import type { StaffRow } from '../../contracts/bordro/inputs.ts';
import { daysInMonth } from '../../dates/months.ts';
import { currencyOfHeading } from '../../kur/heading-currency.ts';
import { currencyOfTitle } from '../../kur/title-currency.ts';
import { decimalToMinor, sumMinor } from '../../money/minor.ts';
import { listeMetni } from '../../rapor/degerlendirme/items.ts';
import {
  bestSheetLayout,
  hasAmounts,
  hiddenRowsDoubt,
  unreadSheetsWarning,
} from '../../sheets/best-sheet.ts';
import { normalizeImportText, readNumber } from '../../sheets/list-cells.ts';
import { ownersOf } from '../../sheets/list-owners.ts';
import { isTotalRow, mayNameTotal, namesTotal, totalDoubts } from '../../sheets/list-total.ts';
import { MAY_BE_NAME } from '../../sheets/money-cell.ts';
import {
  type Cell,
  cellText,
  isEmptyRow,
  normalizeText,
  type Row,
  type SheetData,
} from '../../sheets/sheet.ts';
import { statedUnit } from '../../sheets/stated-unit.ts';
import type { CompanyType } from '../../sirket/companies/company-types.ts';
import { FOLDED_MONTH_NAMES, formatMonth } from '../../text/dates.ts';
import { formatMoneyMinor } from '../../text/display.ts';
import { foldText } from '../../text/folding.ts';
import { POINTS_KEY } from '../tesvik/incentives.ts';
import {
  unpaidDays,
  withDaysInHeadings,
  withoutColumnNumbers,
  withPlainDays,
  withPlainShifts,
} from './liste/attendance.ts';
import {
  countOf,
  degreeOfShare,
  disabilityOf,
  folded,
  lawOf,
  leavesDegreeOpen,
  moneyOf,
  remarkedDegree,
  saysDisabled,
  treasuryOf,
  UnreadableCell,
} from './liste/cells.ts';
import { correctedRows } from './liste/corrected-rows.ts';
import { type Earnings, readEarnings } from './liste/earnings/earnings.ts';
import { AGREED, isGrossHeading, kindOfGross, RAISED } from './liste/earnings/gross-headings.ts';
import { ROUND_WAGE } from './liste/earnings/measure.ts';
import { FULL_MONTH, partOf } from './liste/earnings/part-of-month.ts';
import { mayBeOnTop } from './liste/earnings/payment-headings.ts';
import {
  columnsOfExtras,
  isHours,
  LESSONS,
  MAY_BE_PAID,
  MOST_OVERTIME,
  mayBeCount,
  namesExtra,
  paidWithoutWage,
  payOfExtra,
  WAGES_IN_TOTAL,
  withDecimalHours,
} from './liste/extras.ts';
import { namesForeignMoney, namesIndemnity, plainHeader } from './liste/headings.ts';
import { type Columns, HEADER_SEARCH_ROWS, type Layout, layoutOf } from './liste/layout.ts';
import { withWagesOfMonths } from './liste/months-apart.ts';
import { rowsOfNobody } from './liste/no-person.ts';
import { withRaisesInTime } from './liste/of-period.ts';
import { asOneTable } from './liste/one-table.ts';
import { toldElsewhere } from './liste/other-sheets.ts';
import { hasOwnSums, heldAgainstList, netColumns, type OwnSums, provesNetWages } from './liste/own-sums.ts';
import { type PaidBeforeOf, partTimeDays } from './liste/paid-before.ts';
import { readPartMonths } from './liste/part-month.ts';
import {
  type Employer,
  isOfOtherMonth,
  otherMonthInTitle,
  type Person,
  PersonReader,
  saysNo,
} from './liste/person.ts';
import { mayTellMissed, mayTellPart, REMARKED_DAYS, remarksOfPay, tellsOfDays } from './liste/remarks.ts';
import { identityIn, joinedParts } from './liste/same-person.ts';
import { strangersIn } from './liste/strangers.ts';
import { isSurname, type Paid } from './liste/surname.ts';
import { minorIn, StaffTable } from './liste/table.ts';
import {
  type BaseBefore,
  discountsOf,
  lessThisMonth,
  monthOfBase,
  namesBaseBefore,
  namesTaxBase,
  readBaseBefore,
  withJanuarysBase,
} from './liste/tax-base.ts';
import { unsaidInAnyBracket, unsaidOf } from './liste/unsaid.ts';
import { withoutWithdrawn } from './liste/withdrawn-rows.ts';
import { mayBeNetOf, namesDeduction, namesDisabilityDiscount, STAMP, TAX } from './liste/withheld.ts';
import { withWordedWages } from './liste/worded-wages.ts';
import {
  besideOneAnother,
  isTitledOwn,
  isWorkplaceName,
  joinedNote,
  nameColumns,
  rowNames,
  withAllWorkplaces,
} from './liste/workplaces.ts';
import { hasBothPremiums, sharedMonths } from './one-month.ts';
import type { PayrollResult } from './results.ts';

/** Under it may stand what somebody is paid otherwise than in a month's gross. */
const NAMES_WAGE = /^(net|ucret|maas|net (ucret|maas)|(net|gun|gunluk|saat|saatlik) ucret|yevmiye)$/;

/** "Prim (net)" */
const NET_BONUS = /^(?=.*\bnet\b)(?=.*\b(prim|ikramiye|mesai|komisyon|bahsis|ek odeme)\b)/;
/** What makes somebody's tax base another one than his gross pay and premiums do, or may have been paid, too. */
const OUTSIDE_PAYROLL = [
  [/^(harcirah|yolluk|masraf\w*)\b/, 'ücret sayılmadı', 'vergiye giren kısmını ek ödemelere yazın'],
  [
    /^huzur hak(ki)?( ucret| odeme| tutar)?$/,
    'prime girmez, hesaba katılmadı',
    'vergisini ayrıca hesaplayın (GVK md. 61)',
  ],
  [
    /^sendika( (uye )?(aidat\w*|pay))?$/,
    'gelir vergisi matrahından düşülmedi',
    'gerçek vergi daha düşüktür (GVK md. 63/4)',
  ],
  [
    /^ayni yardim\w*$/,
    'vergiye girer, prime girmez; hesap bunu ayırmadı',
    'vergisini ve primini denetleyin (5510 md. 80/1-b)',
  ],
  [WAGES_IN_TOTAL, 'ücrete eklenmedi', 'bu ay ayrıca ödendiyse ek ödemelere yazın'],
  [NET_BONUS, 'net olduğu için ücrete eklenmedi', 'bu ay ödendiyse brütünü ek ödemelere yazın'],
  // Of money for meals, for instance, a part of each day's is free (GVK md. 23/8; 5510 md. 80/1-b).
  [
    MAY_BE_PAID,
    'ücrete eklenmedi',
    'bu ay ayrıca ödendiyse vergiye ve prime giren kısmını ek ödemelere yazın',
  ],
] as const;

const NAMES_PERSON = /^(ad|ad soyad|soyad ad|personel|calisan)$/;
/** Above how many people a row is of, where a list has a row for each job or department. */
const HEADCOUNT = /^(kisi|adet)$|^(kisi|personel|calisan|isci|sigortali) (sayisi|adedi|adet)$/;
const HALF_LIRA = 50;
const HALF_A_PERCENT = 0.005;
const ROUND_PAYMENT = 50_00;
const MONTHS_OF_YEAR = 12;
const LONGEST_MONTH = 31;
const FEWEST_HOURS = 40_00;
const OWN_HOURS =
  /^(?!.*\b(fazla|mesai|ucret\w*|izi?n\w*|yemek|gece|egitim|rapor\w*)\b)(saat|.*\b(calis\w*|haftalik|gunluk|toplam) (saat|sure\w*|oran\w*))$/;
/** What may be taken off a wage for time without work: an amount, or hours. */
const ABSENCE =
  /^(?!.*\b(neden\w*|kod\w*|sebe\w*|oran\w*|odeme\w*)\b).*\b(eksik|noksan|devamsiz\w*|gec (kal|gel)\w*|gelme\w*|calisma(digi|yan)|ucretsiz|rapor\w* kesinti\w*)\b/;
/** What some days of leave or overtime are paid may be a part of the wage. */
const OTHER_SHARE =
  /\b(ubgt|bayram|nobet|fazla|no|sira|sicil|yas\w*|cocuk|izi?n\w*|mesai|tatil\w*|ikramiye|prim|kidem|ihbar|gunluk|avans)\b/;
const PART_OF_DAY = 0.01;
const HOLIDAY = /^(ubgt|bayram|((resmi|genel|hafta) )?tatil\w*)( calisma)?$/;
/** "Sabit Brüt": what is paid beside it is no part of it. */
const NAMES_BARE_WAGE = /\b(sabit|temel|kok|ciplak)\b/;
const NAMES_RAISE = /\b(zam|zamm\w*|artis\w*)\b/;
const EMPLOYER = /^(?:sirket|firma|isveren|mukellef)(?: (?:adi|unvani?|ismi))?$/;
const BANK_ACCOUNT = /\biban\b|^(banka )?hesap( no| numarasi)?$/;
const TOTAL_ROW = 'toplam satırı';

const cellIn = (row: Row, column: number | undefined): Cell => row[column ?? -1] ?? null;

const nameOf = (row: Row, { name, firstName, surname }: Columns): string =>
  normalizeText(cellIn(row, name)) ||
  [firstName, surname]
    .map((column) => normalizeText(cellIn(row, column)))
    .filter(Boolean)
    .join(' ');

/** "T O P L A M", "Grand Total", "Gen. Top." or "3 kişi" is nobody, if its wage is the sum of the others. */
const mayBeTotal = (name: string, { length }: readonly Paid[]): boolean =>
  !name ||
  /^\d+( (kisi|personel|calisan|sigortali|isci|kayit|adet))+$/.test(folded(name)) ||
  (/^\d+$/.test(name) && Number(name) === length) ||
  mayNameTotal(name);

/** "Gelir Vergisi", "Toplam SGK": nobody is called as a payroll's columns are, but its sums below the people are. */
function namesSumOfPayroll(name: string): boolean {
  const heading = plainHeader(name);
  const plain = heading.replace(/^toplam |\bisveren /g, '');
  const isFigure = plain !== heading || /(^| )(prim|pay|vergi)$/.test(plain);
  return (
    heading.includes(' ') &&
    (isGrossHeading(plain) ||
      namesTaxBase(plain) ||
      (isFigure && (namesDeduction(plain) || plain === 'maliyet')))
  );
}

/** Whether a wage is the sum of all above it, or under the name of a sum that of the last ones, as a department's is. */
function addsUp(gross: number, name: string, above: readonly Paid[]): boolean {
  let sum = 0;
  return above.toReversed().some((one, at) => {
    sum += one.gross;
    // Each amount may have been rounded to whole lira.
    return (name || at === above.length - 1) && Math.abs(gross - sum) <= (at + 1) * HALF_LIRA;
  });
}

/**
 * Of how many days a month is where a list counts those before somebody came and after he went as missing, too: as many
 * are missing as he wasn't there.
 */
function missingFrom(
  people: readonly { missing: number; daysThere: number }[],
  monthLength: number,
): number | null {
  const partly = people.filter(({ daysThere }) => daysThere < monthLength);
  const isLength = (length: number) =>
    partly.every(({ missing, daysThere }) => missing >= length - daysThere) &&
    partly.some(({ missing, daysThere }) => missing > 0 && missing === length - daysThere);
  return [monthLength, FULL_MONTH].find(isLength) ?? null;
}

/**
 * Of how many of a month's 30 days somebody is paid whose premium days a list counts: of 31 with 5 missing these are 26,
 * but 5 of 30 days' wages are taken off.
 */
function paidDays(counted: number, missing: number, monthLength: number): number {
  // 29 days of a shorter February are one less than a month's 30.
  if (counted >= monthLength) return counted > monthLength ? Math.min(counted, FULL_MONTH) : FULL_MONTH;
  return missing > 0 && counted + missing === monthLength ? Math.max(FULL_MONTH - missing, 1) : counted;
}

/**
 * None where the list tells of a full month; whoever worked all of one has its full count. `daysThere` are the month's
 * days between his coming and going.
 */
function daysOf(row: Row, layout: Layout, monthLength: number, daysThere: number, missingOf: number | null) {
  const { days, missingDays } = layout.columns;
  const noDays = () => new UnreadableCell(`bu ay prim günü yok${paidWithoutWage(layout, row)}`);
  const cell = cellIn(row, days);
  if (readNumber(cell).value?.isZero() || cellText(cell) === '-') throw noDays();
  const paid = countOf(cell, 'prim günü', 1, 31);
  if (paid !== null) {
    const told = readNumber(cellIn(row, missingDays)).value?.toNumber() ?? 0;
    // 30 may be the whole of any month.
    const unpaid = paid < FULL_MONTH ? unpaidDays(row, layout.headings) : 0;
    const all = [told, unpaid, told + unpaid].find((one) => paid + one === monthLength) ?? told;
    const missing = daysThere === monthLength ? all : 0;
    const ofWage = paidDays(paid, missing, monthLength);
    const ofMonth = ofWage < FULL_MONTH ? monthLength - (FULL_MONTH - ofWage) : FULL_MONTH;
    return { ofWage, ofPremium: paid < monthLength ? paid : ofMonth };
  }
  const counted = countOf(cellIn(row, missingDays), 'eksik gün', 0, monthLength) ?? 0;
  const isPart = missingOf !== null && daysThere < monthLength;
  const missing = isPart ? Math.max(counted - (missingOf - daysThere), 0) : counted;
  if (!missing && daysThere === monthLength) return { ofWage: null, ofPremium: null };
  // Of a month's days those without pay are no premium days (Sosyal Sigorta İşlemleri Yönetmeliği md. 100/3).
  const left = daysThere - missing;
  // A payroll's month has 30 days, also where the calendar's has one more.
  if (left < 1 || missing >= FULL_MONTH) throw noDays();
  const full = daysThere === monthLength ? FULL_MONTH : daysThere;
  return { ofWage: Math.max(full - missing, 1), ofPremium: Math.min(left, FULL_MONTH) };
}

const paidIn = (row: Row, wageColumn: number, { days }: Columns): Paid => ({
  gross: minorIn(row[wageColumn]) || 0,
  days: readNumber(cellIn(row, days)).value?.toNumber() ?? null,
});

/** How a list is read: what its headings name, and what its sums prove. */
interface Reading {
  layout: Layout;
  people: PersonReader;
  persons: ReadonlyMap<Row, Person>;
  earnings: Earnings;
  base: BaseBefore | null;
  /** What the list has as the base before holds this month's, too. */
  holdsMonth: boolean;
  /** The degree whose discount the list deducts; 0 for none. */
  degreeByDiscount(row: Row): number;
  /** See `missingFrom`. */
  missingOf: number | null;
  period: string;
}

/** Where a row stands in the file, as the user finds it. */
type RowName = (index: number) => string;

/** The cumulative base as that of the months before. */
const withoutMonth = (base: BaseBefore): BaseBefore => ({ ...base, assumed: null, less: null });

/** "%15", 15 or 0,15; a raise in lira is more. */
function isShare(cell: Cell): boolean {
  const { value } = readNumber(typeof cell === 'string' ? cell.replace('%', '') : cell);
  return Boolean(value?.gt(0) && value.lte(100));
}

const SAYS_NET = /\bnet (maas|ucret|odeme)|\b(maas|ucret|odeme)\w*( \w+)? net$|\bnettir\b/;

/** What stands above or below a list, and the name of its sheet. */
const titlesOf = ({ name, rows }: SheetData): string[] => [
  name,
  ...rows.flatMap((row) => {
    const [only = '', another] = row.map(cellText).filter(Boolean);
    return another === undefined ? only : [];
  }),
];

/** "NET MAAŞ LİSTESİ" above a list, or "Tutarlar nettir" below it. */
const saysNetPay = (title: string): boolean => SAYS_NET.test(normalizeImportText(title));
/** "ŞUBAT İKRAMİYE LİSTESİ", but not "Ücret ve İkramiye Bordrosu" */
const OF_BONUSES =
  /^(?!.*\b(ucret|maas|dahil|yilda)).*\bikramiye(ler|si|leri)?( (odeme|liste|bordro|tablo|tahakkuk|icmal)\w*)*$/;
/** "Brüt + ikramiye" or "Yol, yemek ve ikramiye" tells what the wages hold. */
const NAMES_PARTS = /[,+]\s*(\p{L}+ ve )?[iİ]kram[iİ]ye(ler)?$/iu;
const OF_BUSINESS = /\b(ltd|limited|a s|anonim|sti)\b/;
const NO_HOMES = /\b(sanayi|is|merkezi|hani|carsi\w*|plaza|\w+ciler|\w+cilar|web|internet)\b/;
const MANAGED =
  /\b((apartman\w*|apt|site(si)?|toplu yapi|konutlari|evleri|blok\w*) (\w+ ){0,2}yoneti(m|ci)\w*|kat malikleri)\b/;
/** "Gül Apt. Maaş Listesi": an address names a street, or goes on with a number. */
const LISTED = new RegExp(
  `^(?!.*\\b(?:cad|sok|sk|mah|bul?v))(?:\\w+ )+(?:apartmani|apt|sitesi|konutlari)(?: (?:personel|calisan|gorevli|isci|maas|ucret|bordro|puantaj|liste|yon|ay|20\\d\\d|${FOLDED_MONTH_NAMES.join('|')})\\w*)*$`,
);
/** "Güneş Apartmanı Yönetimi", but no estate of workshops. */
const namesFlats = (title: string): boolean =>
  !NO_HOMES.test(title) && (MANAGED.test(title) || LISTED.test(title));
const BUSINESSES: readonly (CompanyType | null)[] = ['AS', 'LTD', 'KOLLEKTIF', 'KOMANDIT', 'ADI_ORTAKLIK'];

/** Who pays a list's people: whose payroll it is tells it, or what stands above them. */
function employerOf(sheet: SheetData, companyType: CompanyType | null): Employer {
  const titles = titlesOf(sheet).map(normalizeImportText);
  const firms = titles.filter((title) => OF_BUSINESS.test(title));
  if (companyType === 'APARTMAN' || titles.some((title) => namesFlats(title) && !firms.includes(title)))
    return 'flats';
  return firms.length || BUSINESSES.includes(companyType) ? 'business' : null;
}

const OTHER_MEASURE =
  /\b(yillik(?! izi?n)|(uc|alti|dokuz|[2-9]|1[0-2]) aylik|ceyrek|taslak|oneri\w*|teklif\w*|butce\w*)\b/;
const MONTHS = new RegExp(
  `\\b(${FOLDED_MONTH_NAMES.join('|')})( 20\\d\\d)? (${FOLDED_MONTH_NAMES.join('|')})\\b`,
);
/** "Yıllık brüt ücretler", "Ocak - Haziran 2026", "Ücretler EUR'dur": amounts that may be none of one month in lira. */
const otherMeasureOf = (sheet: SheetData, headerRow: number): string | undefined =>
  titlesOf(sheet).find((title) => {
    const words = normalizeImportText(title);
    // "Euro Cam" is a company.
    const isForeign =
      /\b(tutar|ucret|maas|brut)/.test(words) &&
      (namesForeignMoney(words.replace(MAY_BE_NAME, '')) || /[€$£]/.test(title));
    return OTHER_MEASURE.test(words) || MONTHS.test(words) || isForeign || statedUnit([[title]]) !== null;
  }) ??
  sheet.rows[headerRow]?.map(cellText).find((heading) => statedUnit([[heading]])) ??
  // "Para Birimi | EUR"
  sheet.rows
    .slice(0, headerRow)
    .find((row) => currencyOfTitle([row]))
    ?.map(cellText)
    .filter(Boolean)
    .join(' ');

/** All ways to read the list's earnings, the likeliest first. */
function readingsOf(
  rows: readonly Row[],
  layout: Layout,
  period: string,
  disabilityMinor: readonly number[],
  least: LeastPay,
  sheetTitles: readonly string[],
  countsWorkdays: boolean,
  employer: Employer,
  paidBefore: PaidBeforeOf,
): Reading[] {
  const { titles, headings, columns } = layout;
  const names = [columns.name, columns.firstName, columns.surname];
  const people = new PersonReader(titles, headings, names, period, rows, employer);
  const persons = new Map<Row, Person>();
  const wageColumn = headings.findIndex(isGrossHeading);
  const above: Paid[] = [];
  const listed = rows.flatMap((row) => {
    const name = nameOf(row, columns);
    const own = paidIn(row, wageColumn, columns);
    const isSum =
      isTotalRow(row, name) ||
      namesSumOfPayroll(name) ||
      (mayBeTotal(name, above) && names.some((column) => column !== undefined));
    if (isSum && !isSurname(row, name, names, own, above)) return [];
    above.push(own);
    const missing = readNumber(cellIn(row, columns.missingDays)).value?.toNumber();
    const counted = readNumber(cellIn(row, columns.days)).value?.toNumber() ?? null;
    const paidOf = (absent = 0) =>
      counted === null
        ? missing
          ? FULL_MONTH - missing
          : null
        : paidDays(counted, absent, daysInMonth(period));
    const person = people.read(row, paidOf());
    const paid = paidOf(person.daysThere === daysInMonth(period) ? missing : 0);
    persons.set(row, person);
    const isPart = person.daysThere > 0 && person.daysThere < daysInMonth(period);
    return [
      {
        row,
        days: paid ?? (isPart ? person.daysThere : null),
        premiumDays: counted,
        // Days of work tell the payroll who was there; their pay is still to be worked out.
        isCounted:
          counted !== null && !countsWorkdays && cellText(titles[columns.days ?? -1]) !== REMARKED_DAYS,
        pensioner: person.pensioner,
        isNew: person.isNew,
        wageBefore: paidBefore(name)?.wholeMonthMinor ?? undefined,
      },
    ];
  });
  const isGrossNamed = headings.some((heading) => isGrossHeading(heading) && /\bbrut\b/.test(heading));
  const paidOut = isGrossNamed
    ? -1
    : provesNetWages(
        headings,
        listed.map(({ row }) => row),
        wageColumn,
      );
  // No days' share of the gross minimum wage is as much as its net; whose wage is called net tells nothing of the others'.
  const isLeastNet = listed.some(
    ({ row }) =>
      least.net > 0 &&
      !persons.get(row)?.net &&
      Math.abs(minorIn(row[wageColumn]) - least.net) <= HALF_LIRA + 1,
  );
  // Through the bank goes the net minimum wage, the rest by hand: together they are a net wage, too.
  const beside = headings.findIndex(
    (_, column) =>
      column !== wageColumn &&
      least.net > 0 &&
      listed.some(
        ({ row }) =>
          minorIn(row[wageColumn]) > least.gross + HALF_LIRA &&
          Math.abs(minorIn(row[column]) - least.net) <= HALF_LIRA + 1,
      ),
  );
  // "(Net)" below the heading
  const unit = cellText(rows[0]?.[wageColumn]);
  const unitNet =
    /^\(?net\b/i.test(unit) && !nameOf(rows[0] ?? [], columns)
      ? `${cellText(titles[wageColumn])} ${unit}`
      : null;
  const saysNet =
    paidOut >= 0
      ? `${cellText(titles[paidOut])}: vergi ve prim düşülmemiş`
      : isGrossNamed
        ? null
        : (unitNet ??
          sheetTitles.find(saysNetPay) ??
          (isLeastNet || beside >= 0
            ? `${cellText(titles[isLeastNet ? wageColumn : beside])}: net asgari ücret`
            : null));
  if (saysNet)
    for (const [row, person] of persons) persons.set(row, { ...person, net: person.net ?? saysNet });
  const typical = listed.filter(({ row }) => {
    const { excluded, net, byTime, foreign } = persons.get(row) ?? {};
    return !(excluded ?? net ?? byTime ?? foreign);
  });
  // Nobody earns so little in a month: it is a day's wage or an hour's.
  const floorOf = ({ days }: (typeof listed)[number]) => least.gross * partOf(days);
  const paidAt = ({ row }: (typeof listed)[number]) => minorIn(row[wageColumn]);
  const areAllLess = typical.length > 0 && typical.every((one) => paidAt(one) * 5 < floorOf(one));
  for (const one of typical) {
    const person = persons.get(one.row);
    if (person && paidAt(one) > 0 && paidAt(one) * (areAllLess ? 5 : 10) < floorOf(one))
      persons.set(one.row, {
        ...person,
        byTime: `${cellText(titles[wageColumn])}: asgari ücretin çok altında`,
      });
  }
  const table = new StaffTable(headings, typical.length ? typical : listed, least.gross, daysInMonth(period));
  const missingOf = missingFrom(
    listed.flatMap(({ row }) => {
      const { excluded, daysThere = 0 } = persons.get(row) ?? {};
      const missing = readNumber(cellIn(row, columns.missingDays)).value?.toNumber() ?? 0;
      return excluded ? [] : [{ missing, daysThere }];
    }),
    daysInMonth(period),
  );
  return readEarnings(table).flatMap((earnings) => {
    const bonuses = columnsOfExtras(earnings.extras);
    const discounts = discountsOf(table, earnings.gross, bonuses);
    const base = readBaseBefore(table, earnings.gross, bonuses, period);
    const reading: Reading = {
      layout,
      people,
      persons,
      earnings,
      base,
      holdsMonth: false,
      degreeByDiscount: (row) =>
        disabilityMinor.findIndex((due) => discounts.get(row)?.some((taken) => Math.abs(taken - due) <= 2)) +
        1,
      missingOf,
      period,
    };
    if (!base?.assumed) return [reading];
    const otherwise =
      base.assumed === 'before'
        ? { base: { ...base, assumed: null }, holdsMonth: true }
        : { base: withoutMonth(base) };
    return [reading, { ...reading, ...otherwise }];
  });
}

/** Why the amounts of somebody who isn't paid by the month, in gross lira, don't tell his gross pay of the month. */
function hiddenGross(
  row: Row,
  person: Person,
  { layout: { titles, headings }, earnings }: Reading,
): string | null {
  const { column, kind, proof } = earnings;
  const isGross = /\bbrut\b/.test(headings[column] ?? '');
  const own = minorIn(row[column]);
  /** What he is paid stands in a column of its own. */
  const stands = headings.some(
    (heading, at) =>
      at !== column &&
      ((NAMES_WAGE.test(heading) && minorIn(row[at]) > 0 && minorIn(row[at]) !== own) ||
        (/\bnet\b/.test(heading) && mayBeNetOf(minorIn(row[at]), own))),
  );
  if (person.foreign || namesForeignMoney(cellIn(row, column)))
    return currencyOfHeading(cellText(titles[column])) === 'TRY'
      ? null
      : `ücreti lira değil (${person.foreign ?? cellText(row[column])})`;
  if (person.net)
    return proof === 'tax' || (isGross && stands) ? null : `ücreti net yazılmış, brütü yok (${person.net})`;
  if (person.byTime)
    return proof || kind !== 'wage' || (isGross && stands)
      ? null
      : `ücreti aylık değil, ayın brütü yazılı değil (${person.byTime})`;
  return null;
}

function staffRowOf(row: Row, reading: Reading): StaffRow {
  const { layout, people, persons, earnings, base, degreeByDiscount, missingOf, period } = reading;
  const { columns } = layout;
  const name = nameOf(row, columns).slice(0, 200);
  const person = persons.get(row) ?? people.read(row, null);
  const reason = person.excluded ?? hiddenGross(row, person, reading);
  if (reason) throw new UnreadableCell(reason);
  const paid = moneyOf(cellIn(row, earnings.column), 'brüt ücret');
  if (!paid) throw new UnreadableCell(`brüt ücret yazılı değil${paidWithoutWage(layout, row)}`);
  const { ofWage: days, ofPremium } = daysOf(row, layout, daysInMonth(period), person.daysThere, missingOf);
  const monthlyWage = earnings.monthlyWage(row, days);
  const onTop = earnings.extras.flatMap((extra) => {
    const amount = moneyOf(cellIn(row, extra.column), 'ek ödeme');
    return amount === null ? [] : payOfExtra(extra, amount, monthlyWage);
  });
  const extras = onTop.length ? Number(sumMinor(onTop)) : null;
  const total = earnings.byDays ? earnings.payOfDays(row, paid, days) : paid;
  const isWithin = earnings.holdsExtras && extras !== null;
  const carried = moneyOf(cellIn(row, columns.carried), 'devreden ek ödeme');
  const before = base && moneyOf(cellIn(row, base.column), 'kümülatif matrah');
  return {
    name,
    grossMinor: isWithin && extras < total ? total - extras : total,
    // Those of the month before are paid already.
    extraPaymentsMinor: base?.isMonthEnd || (isWithin && extras >= total) ? null : extras,
    carriedExtrasMinor: carried,
    // Each year begins without one, whatever the list still carries.
    cumulativeBaseMinor: period.endsWith('-01')
      ? before && 0
      : before === null
        ? person.isNew
          ? 0
          : null
        : lessThisMonth(before, row, base?.less ?? null),
    days: ofPremium,
    // Under "00000" the premium declaration has no incentive at all.
    treasuryDiscount: saysNo(cellIn(row, columns.law)) ? 'yok' : treasuryOf(cellIn(row, columns.treasury)),
    disabilityDegree:
      disabilityOf(cellIn(row, columns.disability)) ||
      degreeOfShare(cellIn(row, columns.disabledShare)) ||
      degreeByDiscount(row) ||
      remarkedDegree(row),
    sgdp: person.pensioner,
    applyMinimumWageExemption: !person.isExemptElsewhere,
    exemptWork: person.exemptWork,
  };
}

/** Hours beside their pay, a month's base beside the cumulative one: what was read holds them. */
const standsInSum = (heading: string): boolean =>
  isGrossHeading(heading) || namesTaxBase(heading) || (heading !== 'prim' && namesExtra(heading));

/** "Kaynak: …" below a list is nobody. */
function isRemark(row: Row): boolean {
  const [only = '', another] = row.map(cellText).filter(Boolean);
  return another === undefined && /: /.test(only);
}

/** Whoever stands below a list's sum, and in no further one: costs and other payments do, too. */
function namedBelowTotal(
  all: readonly Row[],
  grosses: ReadonlyMap<number, number>,
  { layout, earnings }: Reading,
): string[] {
  let [sum, ofLast, isSummed] = [0, 0, false];
  let names: string[] = [];
  for (const [at, row] of all.entries()) {
    const name = nameOf(row, layout.columns);
    const gross = grosses.get(at);
    if (gross !== undefined) {
      sum += gross;
      ofLast += gross;
      names.push(name);
    } else if (
      at > layout.headerRow &&
      (isTotalRow(row, name) || mayBeTotal(name, [])) &&
      !/maliyet/.test(folded(name))
    ) {
      const total = minorIn(cellIn(row, earnings.column));
      if (!total || ![sum, ofLast].some((one) => Math.abs(one - total) <= HALF_LIRA)) continue;
      [ofLast, names, isSummed] = [0, [], true];
    }
  }
  return isSummed ? names.filter(Boolean) : [];
}

interface Taken
  extends Pick<StaffRow, 'name' | 'grossMinor' | 'cumulativeBaseMinor' | 'days' | 'disabilityDegree'> {
  row: Row;
}

/** Who is disabled in a degree that the list doesn't tell. */
const withOpenDegree = (taken: readonly Taken[], { headings, columns }: Layout): string[] =>
  taken
    .filter(
      ({ row, disabilityDegree }) =>
        !disabilityDegree &&
        (headings.some((heading, column) => namesDisabilityDiscount(heading) && minorIn(row[column]) > 0) ||
          leavesDegreeOpen(cellIn(row, columns.disability)) ||
          row.some((cell, column) => !nameColumns(columns).includes(column) && saysDisabled(cell))),
    )
    .map(({ name }) => name);

/** How the list was taken where it leaves that open. */
function notesOf(
  taken: readonly Taken[],
  reading: Reading,
  openBase: readonly StaffRow[],
  least: LeastPay,
  paidBefore: PaidBeforeOf,
): string[] {
  const { layout, people, persons, earnings, base, period } = reading;
  const { titles, headings } = layout;
  const titleOf = (column: number) => `“${cellText(titles[column])}”`;
  const others = headings.flatMap((heading, column) =>
    isGrossHeading(heading) &&
    column !== earnings.column &&
    taken.some(({ row }) => minorIn(row[column]) !== minorIn(row[earnings.column]))
      ? [titleOf(column)]
      : [],
  );
  const inHours = earnings.extras.filter((extra) =>
    taken.some(({ row }) => {
      const amount = minorIn(row[extra.column]);
      return amount > 0 && !extra.inHours && isHours(extra, amount, earnings.monthlyWage(row, null));
    }),
  );
  const ofOpenDegree = withOpenDegree(taken, layout).filter(
    (name) => !paidBefore(name)?.row.disabilityDegree,
  );
  // No sum shows whether a wage is that of the days.
  const isMonthly =
    !base?.isMonthEnd &&
    !earnings.byDays &&
    !earnings.isOfDays &&
    (earnings.kind === 'wage'
      ? earnings.proof !== 'tax'
      : earnings.proof === 'sum' && !headings.some((heading) => kindOfGross(heading) === 'earned'));
  // What taxes leave of it shows that it was paid; where that is another amount, whoever has it is named.
  const isTaxed =
    netColumns(headings).length > 0 && headings.some((heading) => TAX.test(heading) || STAMP.test(heading));
  const laws = new Set(
    taken.flatMap(({ row }) => {
      const law = lawOf(cellIn(row, layout.columns.law));
      return law && Number(law) && law !== POINTS_KEY ? [law] : [];
    }),
  );
  const absences = headings.flatMap((_, column) =>
    ABSENCE.test(normalizeImportText(titles[column])) && !Object.values(layout.columns).includes(column)
      ? [column]
      : [],
  );
  /** With a minus or without. */
  const missedPay = ({ row }: Taken, column: number) => Math.abs(minorIn(row[column]) || 0);
  /** What he is paid is by so much less than another wage of his. */
  const isTakenOff = (one: Taken, column: number) =>
    headings.some(
      (other, at) =>
        isGrossHeading(other) &&
        minorIn(one.row[at]) - minorIn(one.row[earnings.column]) >= missedPay(one, column),
    );
  const missed = absences.flatMap((column) => {
    const people = taken.filter(
      (one) => missedPay(one, column) > 0 && partOf(one.days) === 1 && !isTakenOff(one, column),
    );
    return people.length && earnings.proof !== 'tax'
      ? `${titleOf(column)} ücretten düşülmedi (${listeMetni(
          people.map(({ name }) => name),
          NAMES_SHOWN,
        )}); ${titleOf(earnings.column)} kesintiden önceki tutarsa azaltın.`
      : [];
  });
  /** With the pay for days of work that of rest makes a month's, of which it is that of whole days. */
  const isBesideRest = ({ row }: Taken) => {
    const rest = headings.reduce((sum, one, at) => sum + (HOLIDAY.test(one) ? minorIn(row[at]) || 0 : 0), 0);
    const days = (rest * FULL_MONTH) / (rest + minorIn(row[earnings.column]));
    return Math.abs(days - Math.round(days)) < PART_OF_DAY;
  };
  /** "Kira Yardımı (Brüt)" is paid like one that doesn't say so, unless it is another name of the wage. */
  const paymentNamed = (column: number): string => {
    const heading = headings[column] ?? '';
    const isLess = taken.every(({ row }) => minorIn(row[column]) < minorIn(row[earnings.column]));
    if (isGrossHeading(heading) || !isLess) return heading;
    // What a month's wage holds for a holiday everybody has; of days or hours there are fewer.
    const isOnTop =
      HOLIDAY.test(heading) &&
      taken.some(({ row }) => minorIn(row[column]) > MOST_OVERTIME) &&
      ((earnings.kind === 'earned' && taken.every(isBesideRest)) ||
        taken.some(({ row, days }) => partOf(days) === 1 && !minorIn(row[column])));
    if (isOnTop) return `${heading} ucret`;
    return heading
      .replace(/\b(nobet|etut|vardiya|icap) tutar$/, '$1 ucret')
      .replace(/^brut | (?:brut|tutar)$/, '');
  };
  /** "Ekstra 3.000" beside a wage: round, and less than it. */
  const mayBeUnread = (column: number) =>
    mayBeOnTop(paymentNamed(column)) &&
    ![...people.columns(), ...Object.values(layout.columns)].includes(column) &&
    !OUTSIDE_PAYROLL.some(([isNamed]) => isNamed.test(paymentNamed(column))) &&
    taken.some(({ row }) => !mayBeCount(minorIn(row[column]))) &&
    // Otherwise it is another name of the wage.
    taken.some(({ row }) => minorIn(row[column]) !== minorIn(row[earnings.column])) &&
    taken.every(({ row }) => {
      const amount = minorIn(row[column]);
      return amount % ROUND_PAYMENT === 0 && amount <= minorIn(row[earnings.column]);
    });
  const mayBeParts = [...headings.keys()].filter(
    (column) => column !== earnings.column && (MAY_BE_PAID.test(paymentNamed(column)) || mayBeUnread(column)),
  );
  // "Temel Ücret, Kıdem Zammı, Brüt Ücret": together they are the gross. A bonus behind it may be as much as a month's wage.
  const areParts =
    mayBeParts.some((column) => column < earnings.column) &&
    taken.every(({ row }) => {
      const sum = mayBeParts.reduce((all, column) => all + (minorIn(row[column]) || 0), 0);
      return Math.abs(sum - minorIn(row[earnings.column])) <= 1;
    });
  const paysOvertime = earnings.extras.some(
    ({ column, inHours }) => !inHours && /\b(mesai|fazla)\b/.test(headings[column] ?? ''),
  );
  const paysLessons = earnings.extras.some(({ column }) => LESSONS.test(headings[column] ?? ''));
  const outside = OUTSIDE_PAYROLL.flatMap(([isNamed, what, advice]) =>
    headings.flatMap((heading, column) => {
      const isMeant = isNamed.test(paymentNamed(column)) || (isNamed === MAY_BE_PAID && mayBeUnread(column));
      if (!isMeant || column === earnings.column || namesDeduction(heading) || AGREED.test(heading))
        return [];
      if (absences.includes(column) || /\bkesinti/.test(normalizeImportText(titles[column]))) return [];
      // Hours of overtime stand beside their pay.
      if (paysOvertime && /\bmesai\b.*\bsaat$/.test(heading)) return [];
      // So does what one lesson is paid.
      if (paysLessons && /^ek ders\b/.test(heading)) return [];
      // What the list's taxes bear out misses nothing, and a total holds it.
      if (
        (isNamed === MAY_BE_PAID || isNamed === NET_BONUS) &&
        (areParts ||
          earnings.proof === 'tax' ||
          earnings.kind === 'total' ||
          WAGES_IN_TOTAL.test(heading) ||
          (namesExtra(heading) &&
            !LESSONS.test(heading) &&
            taken.some(({ row }) => !mayBeCount(minorIn(row[column])))))
      )
        return [];
      const isRead = earnings.extras.some((extra) => extra.column === column);
      /** What is paid is by so much more than another wage of his. */
      const isWithin = ({ row, grossMinor }: Taken) =>
        (earnings.holdsExtras && minorIn(row[column]) === grossMinor) ||
        headings.some(
          (other, at) =>
            isGrossHeading(other) &&
            minorIn(row[at]) > 0 &&
            minorIn(row[earnings.column]) - minorIn(row[at]) >= minorIn(row[column]),
        );
      const people = taken
        .filter((one) => !isRead && minorIn(one.row[column]) > 0 && !isWithin(one))
        .map((one) => one.name);
      return people.length
        ? `${titleOf(column)} ${what} (${listeMetni(people, NAMES_SHOWN)}); ${advice}.`
        : [];
    }),
  );
  const ofWholeMonth = taken.filter(({ days }) => partOf(days) === 1);
  // Among net wages nobody has just the gross minimum wage.
  const mayBeNet =
    !earnings.proof &&
    earnings.kind === 'wage' &&
    !/\bbrut\b/.test(headings[earnings.column] ?? '') &&
    !ofWholeMonth.some(({ row }) => minorIn(row[earnings.column]) === least.gross);
  // What a bank is told to pay is the net wage.
  const isPaymentList = mayBeNet && headings.some((heading) => BANK_ACCOUNT.test(heading));
  // A month's wage is agreed in whole lira; what taxes leave of it comes to them by chance only.
  const inKurus = ofWholeMonth.filter(({ row }) => minorIn(row[earnings.column]) % 100 !== 0);
  const isLikelyNet = mayBeNet && !isPaymentList && inKurus.length * 2 > ofWholeMonth.length;
  // Nobody's wage falls with all the others'.
  const known = ofWholeMonth.flatMap(({ name, grossMinor }) => {
    const before = paidBefore(name)?.wholeMonthMinor;
    return before && grossMinor ? [mayBeNetOf(grossMinor, before)] : [];
  });
  const isLessThanBefore =
    mayBeNet && !isPaymentList && !isLikelyNet && known.length > 0 && known.every(Boolean);
  const named = [...people.columns(), ...nameColumns(layout.columns)];
  const isRead = (column: number, cell: Cell) =>
    named.includes(column) &&
    (people.isTopic(column) || nameColumns(layout.columns).includes(column) || !tellsOfDays(cell));
  /** "%50" is a number, too. */
  const measureIn = (row: Row, column: number) => {
    const cell = cellIn(row, column);
    return minorIn(typeof cell === 'string' ? cell.replace('%', '') : cell);
  };
  /** Hours of which most have the same, and he has fewer. */
  const hours = headings.flatMap((heading, column) => {
    const own = taken.map(({ row }) => measureIn(row, column));
    const most = Math.max(...own);
    const isShared = own.filter((one) => one === most).length * 2 >= own.length;
    return OWN_HOURS.test(heading) &&
      !named.includes(column) &&
      isShared &&
      // Otherwise they are years.
      (most >= FEWEST_HOURS || /\boran/.test(heading))
      ? [{ column, most }]
      : [];
  });
  /** "Kıst gün 15" beside 30.000 of his 60.000. */
  const shareIn = (row: Row) => {
    const gross = minorIn(row[earnings.column]);
    const isOpen = (column: number) =>
      column !== earnings.column && !named.includes(column) && !OTHER_SHARE.test(headings[column] ?? '');
    return headings.findIndex((_, column) => {
      const count = minorIn(row[column]) / 100;
      if (!isOpen(column) || !Number.isInteger(count) || count < 1 || count >= FULL_MONTH) return false;
      return headings.some(
        (_other, at) =>
          at !== column && isOpen(at) && Math.abs(minorIn(row[at]) - (gross * count) / FULL_MONTH) <= 1,
      );
    });
  };
  const partly = taken.flatMap(({ row, name, days }) => {
    const isWhole = days === null && persons.get(row)?.daysThere === daysInMonth(period);
    const told = isWhole && mayTellPart(titles, row, period, isRead);
    const fewer = isWhole && hours.find(({ column, most }) => measureIn(row, column) < most);
    const share = isWhole && !told ? shareIn(row) : -1;
    if (share >= 0) return [`${name}: ${cellText(titles[share])} ${cellText(row[share])}`];
    if (fewer && !told) return [`${name}: ${cellText(titles[fewer.column])} ${cellText(row[fewer.column])}`];
    return told ? [`${name}: ${told}`] : [];
  });
  const missedToo = taken.flatMap(({ row, name, days }) => {
    const daysThere = persons.get(row)?.daysThere ?? 0;
    const isPaidByDates =
      daysThere < daysInMonth(period) && days === daysThere && !cellText(cellIn(row, layout.columns.days));
    const told = isPaidByDates && mayTellMissed(titles, row, isRead);
    return told ? [`${name}: ${told}`] : [];
  });
  const awayAllMonth = taken.flatMap(({ row, name, days }) => {
    const away = persons.get(row)?.away;
    return away && (days ?? 0) >= FULL_MONTH ? [`${name}: ${away}`] : [];
  });
  const remarks = [
    ...awayAllMonth,
    ...remarksOfPay(titles, taken, (column) => named.includes(column)).filter(
      (remark) => !partly.includes(remark),
    ),
  ];
  const isFirstMonth = period.endsWith('-01');
  const through = base && monthOfBase(headings[base.column] ?? '');
  const missing = through ? Number(period.slice(5)) - 1 - through : 0;
  // Only a plain "Toplam" holds them, in which may stand what is no wage.
  const unnamed =
    earnings.proof === 'days' && !headings.some((heading) => kindOfGross(heading) === 'total')
      ? earnings.extras.filter(
          ({ column }) => !namesExtra(headings[column] ?? '') && !MAY_BE_PAID.test(headings[column] ?? ''),
        )
      : [];
  /** "1 maaş" or "%10" below a bonus. */
  const inWords = headings.flatMap((heading, column) =>
    namesExtra(heading) && !earnings.extras.some((extra) => extra.column === column)
      ? taken.flatMap(({ row, name }) =>
          Number.isNaN(minorIn(row[column] ?? null)) && !saysNo(row[column] ?? null)
            ? [`${name}: ${cellText(titles[column])} ${cellText(row[column])}`]
            : [],
        )
      : [],
  );
  // "30 gün" of somebody who left on the 10th.
  const tooLong = taken.filter(({ row }) => {
    const counted = readNumber(cellIn(row, layout.columns.days)).value?.toNumber() ?? 0;
    const there = persons.get(row)?.daysThere ?? LONGEST_MONTH;
    // February has 30 premium days, too.
    return there < daysInMonth(period) && counted > there;
  });
  const leftOver = taken.filter(({ days }) => base?.isMonthEnd && partOf(days) < 1);
  const indemnified = taken.filter(({ row }) =>
    headings.some((heading, column) => namesIndemnity(heading) && minorIn(row[column]) > 0),
  );
  // What nobody earns in a month all of them may in a year.
  const isTooMuch =
    least.gross > 0 &&
    ofWholeMonth.length > 0 &&
    ofWholeMonth.every(({ row }) => minorIn(row[earnings.column]) >= least.gross * MONTHS_OF_YEAR);
  /** Another wage of his with the raise comes to what he is paid. */
  const isRaisedBy = (row: Row, column: number) => {
    const share = minorIn(cellText(row[column]).replace('%', '')) / 100;
    const raised = 1 + (share <= 1 ? share : share / 100);
    const gross = minorIn(row[earnings.column]);
    return row.some((cell, at) => {
      const before = minorIn(cell);
      // A list gives whole per cents: the minimum wage of 2026 rose by 27,01.
      return (
        at !== earnings.column && Math.abs(before * raised - gross) <= Math.max(before * HALF_A_PERCENT, 100)
      );
    });
  };
  const raises = headings.flatMap((heading, column) =>
    NAMES_RAISE.test(heading) &&
    !RAISED.includes(headings[earnings.column] ?? '') &&
    !others.length &&
    taken.some(
      ({ row }) =>
        (isShare(row[column] ?? null) && !isRaisedBy(row, column)) ||
        (/\b(zam|artis) (tutar|miktar)/.test(heading) && minorIn(row[column]) > 0),
    )
      ? [titleOf(column)]
      : [],
  );
  return [
    ...people.notes(),
    !nameColumns(layout.columns).length &&
      !identityIn(titles).of(taken[0]?.row ?? [], '') &&
      taken.length > 0 &&
      'Listede ad soyad sütunu yok; her satır bir kişinin ücreti sayıldı.',
    isTooMuch &&
      `${titleOf(earnings.column)} bir ayın ücreti sayıldı, ama herkesinki asgari ücretin ${MONTHS_OF_YEAR} katından çok; yıllık ya da kuruşla yazılmışsa aylık tutarı yazın.`,
    raises.length > 0 &&
      `${raises.join(', ')} ücrete uygulanmadı; ${titleOf(earnings.column)} zamdan önceki ücretse zamlısını yazın.`,
    indemnified.length > 0 &&
      `Kıdem ve ihbar tazminatı ücret sayılmadı (${listeMetni(
        indemnified.map(({ name }) => name),
        NAMES_SHOWN,
      )}); Kıdem ve İhbar ekranında hesaplayın.`,
    ...missed,
    ...outside,
    isPaymentList &&
      `Listede banka hesabı var: ${titleOf(earnings.column)} brüt sayıldı; hesaba yatan net ücretse brütünü yazın.`,
    isLikelyNet &&
      `${titleOf(earnings.column)} brüt sayıldı; tutarlar kuruşludur, net ücretse brütünü yazın.`,
    isLessThanBefore &&
      `${titleOf(earnings.column)} brüt sayıldı; son bordrodaki brütlerden düşük, net ücretse brütünü yazın.`,
    base?.isMonthEnd &&
      `${titleOf(earnings.column)} brüt ücret, ${titleOf(base.column)} sonraki ayın başındaki matrah sayıldı; önceki ayın ek ödemeleri ${headings.some(namesExtra) ? 'alınmadı' : 'brütün içindedir'}.`,
    laws.size > 0 &&
      `Kanun numarası ${listeMetni([...laws].sort(), NAMES_SHOWN)} olanların teşviki hesaba katılmadı; tutarı SGK Teşvik Uygunluğu ekranındadır.`,
    partly.length > 0 &&
      (partly.length < taken.length || taken.length === 1) &&
      `Tam ay sayıldı, ama liste ayın bir kısmını anlatıyor olabilir (${listeMetni(partly, NAMES_SHOWN)}); gününü ve o günlerin brütünü denetleyin.`,
    missedToo.length > 0 &&
      `İşe giriş ya da çıkış gününe göre ödendi, ama liste o günlerden bir kısmını ücretsiz gösteriyor olabilir (${listeMetni(missedToo, NAMES_SHOWN)}); gününü ve brütünü denetleyin.`,
    tooLong.length > 0 &&
      !base?.isMonthEnd &&
      `Günü, işe giriş ya da çıkış tarihinden uzun (${listeMetni(
        tooLong.map(({ name }) => name),
        NAMES_SHOWN,
      )}); gününü ve o günlerin brütünü denetleyin.`,
    inWords.length > 0 &&
      `Tutar yazılmadığı için eklenmedi (${listeMetni(inWords, NAMES_SHOWN)}); tutarını ek ödemelere yazın.`,
    unnamed.length > 0 &&
      `${unnamed.map(({ column }) => titleOf(column)).join(', ')} listenin toplamında olduğu için ücrete eklendi; vergiye ve prime girmiyorsa ek ödemeden düşün.`,
    remarks.length > 0 &&
      `Notlar hesaba katılmadı (${listeMetni(remarks, NAMES_SHOWN)}); ücreti değiştiriyorlarsa düzeltin.`,
    leftOver.length > 0 &&
      `${listeMetni(
        leftOver.map(({ name }) => name),
        NAMES_SHOWN,
      )}: brüt ücret ve prim günü, tam çalışılmayan önceki aydan kaldı. Bu ayınkileri yazın.`,
    others.length > 0 &&
      !earnings.proof &&
      !base?.isMonthEnd &&
      `Ayın brütü ${titleOf(earnings.column)} sütunundan alındı; ${others.join(', ')} ayrıca eklenmedi.`,
    earnings.byDays && `${titleOf(earnings.column)} tam ayın ücreti sayıldı; brüt, prim gününe düşen paydır.`,
    isMonthly &&
      !isTaxed &&
      taken.some(({ days }) => partOf(days) < 1) &&
      `Tam ay çalışmayanlarda ${titleOf(earnings.column)} o günlerde hak edilen brüt sayıldı; tam ayın ücreti yazılıysa o günlerin brütüyle değiştirin.`,
    inHours.length > 0 &&
      `${inHours.map(({ column }) => titleOf(column)).join(', ')} saat sayıldı ve fazla çalışma ücretine çevrildi.`,
    base &&
      missing > 0 &&
      `${titleOf(base.column)} geçen aya kadar gelmiyor; eksik ${missing} ayın matrahını ekleyin.`,
    base &&
      isFirstMonth &&
      taken.some(({ row }) => lessThisMonth(minorIn(row[base.column]) || 0, row, base.less) > 0) &&
      `${titleOf(base.column)} sayılmadı: gelir vergisi matrahı her yıl ocak ayında sıfırdan başlar.`,
    base?.assumed === 'before' &&
      !isFirstMonth &&
      `${titleOf(base.column)} önceki ayların matrahı sayıldı; bu ayınkini de içeriyorsa düşün.`,
    base &&
      !isFirstMonth &&
      (base.assumed === 'through' || openBase.length > 0) &&
      `${titleOf(base.column)} bu ayın matrahını da içeriyor sayıldı ve o düşüldü; yalnız önceki ayların matrahıysa geri ekleyin${
        openBase.length
          ? ` (${listeMetni(
              openBase.map(({ name }) => name),
              NAMES_SHOWN,
            )})`
          : ''
      }.`,
    ofOpenDegree.length > 0 &&
      `Engellilik derecesi listede yok; ${listeMetni(ofOpenDegree, NAMES_SHOWN)} için derecesini seçin.`,
  ].filter((note) => typeof note === 'string');
}

const NAMES_SHOWN = 3;

const LEFT_OUT = ' atlandı: ';
/** A list of a whole year has hundreds of rows that are left out for one reason. */
const inGroups = (skipped: readonly string[]): string[] =>
  [...Map.groupBy(skipped, (text) => text.slice(text.indexOf(LEFT_OUT)))].flatMap(([reason, texts]) =>
    texts.length > NAMES_SHOWN
      ? listeMetni(
          texts.map((text) => text.slice(0, -reason.length)),
          NAMES_SHOWN,
        ) + reason
      : texts,
  );

interface People {
  rows: StaffRow[];
  /** Where each of them stands in the list. */
  sources: Row[][];
  taken: Taken[];
  /** What was read as gross in each row of the list. */
  grosses: ReadonlyMap<number, number>;
  repeated: ReadonlySet<string>;
  skipped: string[];
  /** How the list's own sums bear the reading out. */
  sums: OwnSums;
}

/** A further payroll of the month pays somebody bonuses without any days. */
const paidApart = (row: Row, { column, extras, holdsExtras }: Earnings): number =>
  [column, ...(holdsExtras ? [] : extras.map((extra) => extra.column))].reduce(
    (sum, at) => sum + (minorIn(row[at]) || 0),
    0,
  );

function peopleOf(
  all: readonly Row[],
  reading: Reading,
  payrollsOf: PayrollsOf,
  rowName: RowName = String,
): People {
  const { layout, earnings, base } = reading;
  const { columns, titles, headings } = layout;

  const rows: StaffRow[] = [];
  const sources: Row[][] = [];
  const taken: Taken[] = [];
  const skipped: string[] = [];
  const grosses = new Map<number, number>();
  const hasNames = columns.name !== undefined || columns.firstName !== undefined;
  const counted = titles.findIndex((title) => HEADCOUNT.test(normalizeImportText(title)));
  const headcount = nameColumns(columns).some((column) => column !== counted) ? -1 : counted;
  const above: Paid[] = [];
  const identity = identityIn(titles);
  const places = new Map<string, number>();
  const repeated = new Set<string>();
  const names = new Set<string>();
  const placeOf = (row: Row, name: string): number =>
    identity.column < 0
      ? rows.findIndex((person) => name && person.name === name)
      : (places.get(identity.of(row, name) ?? '') ?? -1);
  for (const [index, row] of all.entries()) {
    if (index <= layout.headerRow || isEmptyRow(row) || isRemark(row)) continue;
    const name = nameOf(row, columns);
    const paid = paidIn(row, earnings.column, columns);
    const { gross } = paid;
    const isSum =
      (isTotalRow(row, name) ||
        namesSumOfPayroll(name) ||
        (hasNames && mayBeTotal(name, above) && gross > 0 && addsUp(gross, name, above))) &&
      !isSurname(row, name, [columns.name, columns.firstName, columns.surname], paid, above);
    if (!isSum) above.push(paid);
    const further = isSum || paid.days !== 0 ? 0 : paidApart(row, earnings);
    const paidTo = further > 0 ? placeOf(row, name) : -1;
    const payee = rows[paidTo];
    if (payee) {
      rows[paidTo] = { ...payee, extraPaymentsMinor: (payee.extraPaymentsMinor ?? 0) + further };
      sources[paidTo]?.push(row);
      grosses.set(index, gross);
      continue;
    }
    try {
      if (isSum) throw new UnreadableCell(TOTAL_ROW);
      const people = readNumber(cellIn(row, headcount)).value;
      if (people?.gt(1)) throw new UnreadableCell(`${people} kişi bir satırda; her kişi ayrı satırda olmalı`);
      if (hasNames && !name && gross > 0) throw new UnreadableCell('ad soyad yazılı değil');
      const person = staffRowOf(row, reading);
      grosses.set(index, gross);
      const id = identity.of(row, name);
      const known = id ? places.get(id) : undefined;
      const whole = known === undefined ? null : joinedParts(rows[known] ?? person, person);
      if (known !== undefined && whole) {
        rows[known] = whole;
        sources[known]?.push(row);
      } else {
        rows.push(person);
        sources.push([row]);
      }
      if (id && known === undefined) places.set(id, rows.length - 1);
      else if (id && !whole) repeated.add(person.name);
      // Two people may have one name; without their numbers only the user knows.
      if (identity.column < 0 && person.name && names.has(person.name)) repeated.add(person.name);
      names.add(person.name);
      taken.push({ ...person, row });
    } catch (error) {
      if (!(error instanceof UnreadableCell)) throw error;
      skipped.push(`${rowName(index)}${name && ` (${name})`} atlandı: ${error.message}.`);
    }
  }
  // Above the premium ceiling the month's own base is more than the rates leave of the wage, with a disability less.
  const isWithin = typeof base?.less === 'function';
  if (reading.holdsMonth || isWithin)
    for (const [at, payroll] of payrollsOf(rows).entries()) {
      const row = rows[at];
      const own = payroll?.taxBase.value;
      const hasOwnBase = payroll?.ceilingApplied || row?.disabilityDegree;
      if (!row?.cumulativeBaseMinor || !own || (isWithin && !hasOwnBase)) continue;
      const held = isWithin ? minorIn(cellIn(sources[at]?.[0] ?? [], base.column)) : row.cumulativeBaseMinor;
      row.cumulativeBaseMinor = Math.max(held - decimalToMinor(own), 0);
    }
  const bonuses = columnsOfExtras(earnings.extras);
  const payrolls = base?.isMonthEnd || !hasOwnSums(headings, bonuses) ? [] : payrollsOf(rows);
  const read = rows.map(({ name }, at) => ({
    name,
    rows: sources[at] ?? [],
    payroll: payrolls[at] ?? null,
  }));
  return {
    rows,
    sources,
    taken,
    grosses,
    repeated,
    skipped,
    sums: heldAgainstList(titles, headings, bonuses, read),
  };
}

/** Whoever the list contradicts, with what it leaves unsaid of him. */
function withUnsaid(people: People, reading: Reading, payrollsOf: PayrollsOf): People {
  const { titles, headings } = reading.layout;
  const { base, holdsMonth } = reading;
  const bonuses = columnsOfExtras(reading.earnings.extras);
  const baseThrough = ([row, another]: readonly Row[]) =>
    row && !another && base && (holdsMonth || typeof base.less === 'function')
      ? minorIn(cellIn(row, base.column)) || null
      : null;
  const doubted = new Set([...people.sums.doubted].slice(0, MOST_TRIED).map(({ rows }) => rows));
  const found = new Map(
    people.rows.flatMap((person, at) => {
      const own = people.sources[at] ?? [];
      const unsaid =
        doubted.has(own) &&
        unsaidOf(
          { titles, headings, bonuses, employer: reading.people.employer },
          person,
          own,
          payrollsOf,
          baseThrough(own),
        );
      return unsaid ? own.map((row) => [row, unsaid] as const) : [];
    }),
  );
  const list = { titles, headings, bonuses };
  const open = people.rows.flatMap((person, at) => {
    const own = people.sources[at] ?? [];
    const isOrdinary = !person.sgdp && !person.disabilityDegree && person.cumulativeBaseMinor === null;
    return isOrdinary && !own.some((row) => found.has(row)) ? [{ person, rows: own }] : [];
  });
  if (!reading.period.endsWith('-01') && hasOwnSums(headings, bonuses))
    for (const [own, unsaid] of unsaidInAnyBracket(list, open.slice(0, MOST_TRIED), payrollsOf))
      for (const row of own) found.set(row, unsaid);
  if (!found.size) return people;
  const rows = people.rows.map((person, at) => ({
    ...person,
    ...found.get(people.sources[at]?.[0] ?? []),
  }));
  const payrolls = payrollsOf(rows);
  const read = rows.map(({ name }, at) => ({
    name,
    rows: people.sources[at] ?? [],
    payroll: payrolls[at] ?? null,
  }));
  return {
    ...people,
    rows,
    taken: people.taken.map((one) => ({ ...one, ...found.get(one.row) })),
    sums: heldAgainstList(titles, headings, bonuses, read),
  };
}

type PayrollsOf = (rows: readonly StaffRow[]) => readonly (PayrollResult | null)[];

const paidTo = ({ grossMinor, extraPaymentsMinor }: StaffRow): number =>
  (grossMinor ?? 0) + (extraPaymentsMinor ?? 0);

interface LeastPay {
  gross: number;
  net: number;
}

/** A month's minimum wage: whoever earns next to nothing is insured for it. */
function leastPayOf(payrollsOf: PayrollsOf): LeastPay {
  const payrollFor = (grossMinor: number) =>
    payrollsOf([
      {
        name: '',
        grossMinor,
        extraPaymentsMinor: null,
        carriedExtrasMinor: null,
        cumulativeBaseMinor: 0,
        days: null,
        treasuryDiscount: 'yok',
        disabilityDegree: 0,
        sgdp: false,
        applyMinimumWageExemption: true,
        exemptWork: 'yok',
      },
    ])[0];
  const base = payrollFor(1)?.pek.value;
  const gross = base ? decimalToMinor(base) : 0;
  const net = gross ? payrollFor(gross)?.net.value : null;
  return { gross, net: net ? decimalToMinor(net) : 0 };
}

/** So many people show which of several readings is right. */
const MOST_TRIED = 200;

/** The reading that the list's own sums bear out best, and who would be paid otherwise by another that fits as well. */
function bestReading(
  all: readonly Row[],
  readings: readonly Reading[],
  payrollsOf: PayrollsOf,
  rowName: RowName,
  least: number,
) {
  const [first] = readings;
  if (!first) return null;
  const likeliest = peopleOf(all, first, payrollsOf, rowName);
  const { doubted } = likeliest.sums;
  const isPaidMore = ({ row }: Taken) => first.earnings.extras.some(({ column }) => minorIn(row[column]) > 0);
  const tried = new Set([
    ...[...doubted].flatMap(({ rows }) => rows).slice(0, MOST_TRIED),
    ...likeliest.taken
      .filter(isPaidMore)
      .slice(0, MOST_TRIED)
      .map(({ row }) => row),
    ...likeliest.taken.slice(0, MOST_TRIED).map(({ row }) => row),
  ]);
  const some = all.map((row, index) => (index <= first.layout.headerRow || tried.has(row) ? row : []));
  const peopleBy = (reading: Reading) => peopleOf(some, reading, payrollsOf);

  let best = { reading: first, people: peopleBy(first) };
  const openIn = ({ doubts, unexplained }: OwnSums) => doubts + unexplained;
  const isSurer = (one: OwnSums, other: OwnSums) =>
    one.doubts - other.doubts || one.unexplained - other.unexplained;
  if (doubted.size || likeliest.sums.unexplained)
    for (const reading of readings.slice(1)) {
      const people = peopleBy(reading);
      // An unknown tax base would explain any lower net pay.
      const isShown = !reading.earnings.isGuess || openIn(people.sums) < openIn(best.people.sums);
      if (
        isShown &&
        isSurer(people.sums, best.people.sums) < 0 &&
        people.rows.length >= best.people.rows.length
      )
        best = { reading, people };
    }
  const { reading, people } = best;
  const { layout, earnings, holdsMonth, base } = reading;
  const rival = base?.assumed === 'beside' && peopleBy({ ...reading, base: withoutMonth(base) });
  const taxes = rival && rival.sums.doubts <= people.sums.doubts ? payrollsOf(rival.rows) : [];
  const payrolls = taxes.length ? payrollsOf(people.rows) : [];
  const twin = readings.find(
    (other) =>
      other.earnings.column === earnings.column &&
      other.earnings.byDays === earnings.byDays &&
      other.earnings.holdsExtras !== earnings.holdsExtras &&
      other.holdsMonth === holdsMonth,
  );
  // The premium declaration has them in a column of their own.
  const isDeclared =
    layout.headings[earnings.column] === 'hak edilen ucret' && layout.headings.includes('prim ikramiye');
  const isProven = earnings.proof === 'sum' || earnings.proof === 'days' || isDeclared;
  const otherwise = twin && !isProven ? peopleBy(twin) : null;
  const open =
    otherwise && otherwise.sums.doubts <= people.sums.doubts
      ? people.rows.flatMap((row, at) => {
          const other = otherwise.rows[at] ?? row;
          return paidTo(row) === paidTo(other) ? [] : [{ row, other }];
        })
      : [];
  // Wages are agreed in round amounts, which a bonus within them would show.
  const isRound = ({ grossMinor }: StaffRow) => grossMinor === least || (grossMinor ?? 0) % ROUND_WAGE === 0;
  const areAgreed =
    !earnings.holdsExtras &&
    (earnings.byDays ||
      NAMES_BARE_WAGE.test(plainHeader(layout.titles[earnings.column] ?? null)) ||
      (open.some(({ row, other }) => isRound(row) && !isRound(other)) &&
        open.every(({ row, other }) => isRound(row) || !isRound(other))));
  return {
    reading,
    people: withUnsaid(
      reading === first ? likeliest : peopleOf(all, reading, payrollsOf, rowName),
      reading,
      payrollsOf,
    ),
    open: areAgreed ? [] : open.map(({ row }) => row),
    /** Who is taxed otherwise if the cumulative base doesn't hold the month's own, which no sum tells. */
    openBase: people.rows.filter((_, at) => {
      const [own, other] = [payrolls[at]?.payableTax.value, taxes[at]?.payableTax.value];
      return own && other && !own.eq(other);
    }),
  };
}

const OF_INSURANCE =
  /\b(?:sgk|ssk|bag ?kur|sigorta|issizlik|saglik(?! (?:personel|calisan|ekib))|hayat|bes|emekli|police|tss|oss)/;
/** Not the days for which premiums are due. */
const OF_EXTRAS = /^(?!.*\b(?:gun|tesvik)).*\b(?:prim|ikramiye|mesai|bonus)/;
const PLAIN_PAY = /^(?:toplam )?(?:saat|tutar|ucret|odeme|odenen)i?$/;

const amountsBelow = (rows: readonly Row[], headerRow: number, column: number): number[] =>
  rows.slice(headerRow + 1).flatMap((row) => (row.some(namesTotal) ? [] : minorIn(row[column]) || 0));

/** A sheet of its own may tell who is paid a bonus or overtime; its name may say for what. `paid` are the sums
 * that the list itself pays so. */
const paysExtras = (rows: readonly Row[], name: string, paid: ReadonlySet<bigint>): boolean =>
  rows.slice(0, HEADER_SEARCH_ROWS).some((row, at) => {
    const headings = row.map(plainHeader);
    const extra = headings.findIndex(namesExtra);
    const isNamed = extra < 0 && OF_EXTRAS.test(foldText(name));
    const column = isNamed ? headings.findIndex((heading) => PLAIN_PAY.test(heading)) : extra;
    const heading = headings[column] ?? '';
    const amounts = amountsBelow(rows, at, column).filter(Boolean);
    // Whoever has more hours was there so long.
    const areAttended =
      /saati?$/.test(heading) && Number(sumMinor(amounts)) * 2 > amounts.length * MOST_OVERTIME;
    const isPremium = OF_INSURANCE.test(foldText(name)) && (isNamed || /\bprim/.test(heading));
    return (
      column >= 0 &&
      headings.some((heading) => NAMES_PERSON.test(heading)) &&
      hasAmounts(rows, at, column) &&
      !areAttended &&
      !isPremium &&
      !paid.has(sumMinor(amounts))
    );
  });

/** The list whose title names the payroll's month is read, unless it has only some of the wages: an advance, a bonus, who is new. */
const ownMonthFirst = (sheets: readonly SheetData[], period: string): readonly SheetData[] => {
  const sums = sheets.map(({ rows }) => {
    const { headings = [], headerRow = 0 } = layoutOf(rows) ?? {};
    const column = headings.findIndex(isGrossHeading);
    return Number(sumMinor(amountsBelow(rows, headerRow, column)));
  });
  const most = Math.max(...sums);
  const own = sheets.filter(({ rows }, at) => (sums[at] ?? 0) * 2 >= most && isTitledOwn(rows, period));
  return [...own, ...sheets.filter((sheet) => !own.includes(sheet))];
};

/** What changes somebody's premiums or taxes from month to month alike. */
export type StaffTrait =
  'sgdp' | 'disabilityDegree' | 'exemptWork' | 'applyMinimumWageExemption' | 'treasuryDiscount';

interface StaffList {
  rows: StaffRow[];
  skippedRows: number;
  /** Which columns its amounts were taken from. */
  readFrom: string;
  warnings: string[];
  /** What its sheet is called and what stands above its headings: whose list it is. */
  titles: string[];
  /** What it leaves open of its people. */
  untold: StaffTrait[];
  /** Who is disabled in a degree that it doesn't tell. */
  openDegrees: string[];
  /** Its cumulative bases hold the month's own, which was reckoned from what somebody is paid. */
  reckonsBases: boolean;
}

/** Which of it a list leaves open: taxes and premiums of its own would show all but the discount. */
function untoldIn({ layout, earnings, people }: Reading, rows: readonly StaffRow[]): StaffTrait[] {
  const { columns, headings } = layout;
  const showsTaxes = hasOwnSums(headings, columnsOfExtras(earnings.extras));
  const tellsDegrees =
    (columns.disability ?? columns.disabledShare) !== undefined ||
    rows.some(({ disabilityDegree }) => disabilityDegree);
  const tells: Readonly<Record<StaffTrait, boolean>> = {
    sgdp: showsTaxes || people.tellsPensions() || rows.some(({ sgdp }) => sgdp),
    disabilityDegree: showsTaxes || tellsDegrees,
    exemptWork: showsTaxes || rows.some(({ exemptWork }) => exemptWork !== 'yok'),
    applyMinimumWageExemption:
      showsTaxes || rows.some(({ applyMinimumWageExemption }) => !applyMinimumWageExemption),
    treasuryDiscount: columns.treasury !== undefined,
  };
  return (Object.keys(tells) as StaffTrait[]).filter((trait) => !tells[trait]);
}

/** Words alone may have told what a column is: so its user sees which of them make the amounts of the form. */
function readFrom(rows: readonly StaffRow[], { layout, earnings, base }: Reading): string {
  const { titles, columns } = layout;
  const sumOf = (field: 'grossMinor' | 'extraPaymentsMinor' | 'carriedExtrasMinor') =>
    Number(sumMinor(rows.map((row) => row[field] ?? 0)));
  const paid = columnsOfExtras(earnings.extras).filter(
    (column) => !earnings.extras.some(({ parts }) => parts?.includes(column)),
  );
  const parts: [string, readonly (number | undefined)[], number | null][] = [
    ['brüt ücret', [earnings.column], sumOf('grossMinor')],
    ['ek ödeme', sumOf('extraPaymentsMinor') ? paid : [], sumOf('extraPaymentsMinor')],
    ['devreden ek ödeme', [columns.carried], sumOf('carriedExtrasMinor')],
    ['kümülatif matrah', [base?.column], null],
    ['prim günü', [columns.days ?? columns.missingDays], null],
  ];
  const told = parts.flatMap(([what, own, sum]) => {
    const names = own.flatMap((column) => cellText(titles[column ?? -1]) || []);
    const from = names.map((name) => `“${name}”`).join(' + ');
    return names.length ? `${what} ${from}${sum === null ? '' : ` (${formatMoneyMinor(sum)})`}` : [];
  });
  return `Okunan sütunlar: ${told.join('; ')}.`;
}

/**
 * None when no sheet has a column of gross wages. `period` is the payroll's month, "2026-01", and `disabilityMinor` what
 * is deducted in it for each degree of disability. What `payrollsOf` makes of the rows is held against the list itself.
 */
export function readStaffList(
  given: readonly SheetData[],
  period: string,
  disabilityMinor: readonly number[] = [],
  payrollsOf: PayrollsOf = () => [],
  companyType: CompanyType | null = null,
  paidBefore: PaidBeforeOf = () => undefined,
): StaffList | null {
  const sheets = given.map(
    ({ rows, ...sheet }): SheetData => ({
      ...sheet,
      rows: withPlainShifts(
        withDaysInHeadings(
          withoutColumnNumbers(rows).map((row, at) => (at < HEADER_SEARCH_ROWS ? withPlainDays(row) : row)),
        ),
      ),
    }),
  );
  // Where a workbook has a sheet for each month, only the payroll's own counts.
  const own = sheets.filter(({ name }) => !isOfOtherMonth(name, period));
  const apart = (own.some(({ rows }) => layoutOf(rows)) ? own : sheets).flatMap(besideOneAnother);
  const asGiven = ownMonthFirst(apart, period);
  const tables = asGiven.map((list) => {
    const table = asOneTable(list.rows, period);
    return { ...list, ...table, ...withoutWithdrawn(table.rows) };
  });
  const lists = withAllWorkplaces(tables, period);
  const layout = bestSheetLayout(lists, layoutOf);
  const sheet = layout && lists[layout.sheetIndex];
  if (!sheet) {
    // Amounts below months alone may be anything beside a sheet that names its wages.
    const named = [own, sheets]
      .map((some) => some.map(withWagesOfMonths))
      .find((some) => some.some((one) => !sheets.includes(one)));
    return named ? readStaffList(named, period, disabilityMinor, payrollsOf, companyType, paidBefore) : null;
  }
  const listed = sheet.rows.slice(layout.headerRow + 1);
  const found = { ...layout, headings: withJanuarysBase(layout.headings, listed, period, isGrossHeading) };
  const least = leastPayOf(payrollsOf);
  const raises = withRaisesInTime(withWordedWages(sheet.rows, found, least.gross), found, period);
  const corrected = correctedRows(withDecimalHours(raises.rows, found.headings), found);
  const { read, heads, workdays } = corrected;
  const nobody = rowsOfNobody(corrected.rows.slice(found.headerRow + 1), (row) => nameOf(row, found.columns));
  const all = corrected.rows.map((row) => (nobody.has(row) ? [] : row));
  const below = all.slice(found.headerRow + 1).filter((row) => !isEmptyRow(row));
  const best = bestReading(
    all,
    readingsOf(
      below,
      found,
      period,
      disabilityMinor,
      least,
      titlesOf(sheet),
      workdays !== null,
      employerOf(sheet, companyType),
      paidBefore,
    ),
    payrollsOf,
    rowNames(lists, sheet),
    least.gross,
  );
  if (!best) return null;
  const { reading, open, openBase } = best;
  const { sources, grosses, repeated, skipped } = best.people;
  const partTimers = new Map(
    best.people.rows.flatMap((row) => {
      const days = partTimeDays(row, paidBefore(row.name), least.gross);
      return days ? [[row.name, days] as const] : [];
    }),
  );
  const withDays = <One extends Pick<StaffRow, 'name' | 'days'>>(one: One): One => ({
    ...one,
    days: partTimers.get(one.name) ?? one.days,
  });
  const rows = best.people.rows.map(withDays);
  const taken = best.people.taken.map(withDays);
  const { columns, titles } = found;
  const { earnings, base, people } = reading;
  const warnings = [...joinedNote(sheet), ...inGroups(skipped)];
  if (partTimers.size)
    warnings.push(
      `${listeMetni(
        [...partTimers].map(([name, days]) => `${name} (${days} gün)`),
        NAMES_SHOWN,
      )}: prim günü listede yok, son kayıtlı bordrodan alındı; değiştiyse düzeltin.`,
    );
  // Rows that couldn't be read are missing from the sum, and are named already.
  if (skipped.every((text) => text.includes(TOTAL_ROW)))
    warnings.push(
      ...totalDoubts(all, found.headerRow, [{ label: 'brüt', column: earnings.column, amounts: grosses }]),
    );
  if (workdays) {
    const fewer = rows.filter(({ days }) => days !== null && days < FULL_MONTH).map(({ name }) => name);
    const ofFewer = `; ${listeMetni(fewer, NAMES_SHOWN)} ücretli izinde ya da hafta tatilindeyse prim gününü ${FULL_MONTH} yapıp ücretini tamamlayın`;
    warnings.push(
      `“${cellText(titles[columns.days ?? -1])}” iş günü sayıldı: ${workdays} iş günü tam aydır (${FULL_MONTH} prim günü)${fewer.length ? ofFewer : ''}.`,
    );
  }
  const exempt = rows.filter(({ exemptWork }) => exemptWork !== 'yok').map(({ name }) => name);
  const saysExempt = titles.some((title) => /istisna|muaf/.test(normalizeImportText(title)));
  if (exempt.length && !saysExempt && employerOf(sheet, companyType) === null)
    warnings.push(
      `${listeMetni(exempt, NAMES_SHOWN)}: konutta çalışan kapıcı ya da ev hizmetlisi sayıldı, vergisi hesaplanmaz; işyerinde çalışıyorsa “Vergiden istisna” sütununda “Yok” seçin.`,
    );
  const belowTotal = namedBelowTotal(all, grosses, reading);
  if (belowTotal.length)
    warnings.push(
      `${listeMetni(belowTotal, NAMES_SHOWN)}: listenin toplamından sonra geliyor; personel değilse silin.`,
    );
  const strangers = strangersIn(
    taken.map((one) => ({ ...one, gross: minorIn(one.row[earnings.column]) })),
    all,
    nameColumns(columns),
  ).filter((name) => !belowTotal.includes(name) && !paidBefore(name));
  if (strangers.length)
    warnings.push(
      `${listeMetni(strangers, NAMES_SHOWN)}: listedeki diğer kişilere benzemiyor; personel değilse silin.`,
    );
  if (heads.length)
    warnings.push(
      `${listeMetni(
        heads.map((row) => nameOf(row, columns)),
        NAMES_SHOWN,
      )}: listedekilerin toplamı sayıldı, personel olarak alınmadı.`,
    );
  const { nature = -1, withdrawn = [] } = tables[found.sheetIndex] ?? {};
  if (withdrawn.length)
    warnings.push(
      `${listeMetni(withdrawn, NAMES_SHOWN)}: listede iptal edilen bildirimleri var; iptal edilen satırlar hesaba katılmadı.`,
    );
  const used = [
    nature,
    taken.some(({ disabilityDegree }) => disabilityDegree)
      ? found.headings.findIndex(namesDisabilityDiscount)
      : -1,
    ...read,
    raises.column,
    identityIn(titles).column,
    ...Object.values(columns),
    earnings.column,
    ...people.columns(),
    ...columnsOfExtras(earnings.extras),
    base?.column,
    base?.less,
  ];
  const unused = titles.flatMap((title, column) =>
    cellText(title) &&
    !used.includes(column) &&
    // Those of an attendance sheet's days.
    !/^\d+$/.test(cellText(title)) &&
    // What stands beside the names is no column of the file.
    !nameColumns(columns).some((own) => cellText(titles[own]) === cellText(title)) &&
    (!standsInSum(found.headings[column] ?? '') ||
      below.some((row) => minorIn(row[column]) < 0) ||
      (namesBaseBefore(found.headings[column] ?? '') && below.some((row) => minorIn(row[column]) > 0))) &&
    below.some((row) => cellText(row[column]))
      ? [cellText(title)]
      : [],
  );
  const paid = new Set(
    found.headings.flatMap((heading, column) =>
      namesExtra(heading) ? sumMinor(amountsBelow(sheet.rows, found.headerRow, column)) : [],
    ),
  );
  const unread = unreadSheetsWarning(lists, found.sheetIndex, 'personel', (others, name) => {
    const other = layoutOf(others);
    const column = other?.headings.findIndex(isGrossHeading);
    const isSummary = other && nameColumns(columns).length > 0 && !nameColumns(other.columns).length;
    return other ? !isSummary && hasAmounts(others, other.headerRow, column) : paysExtras(others, name, paid);
  });
  if (unread) warnings.unshift(unread);
  const ofHidden = hiddenRowsDoubt(lists, found.sheetIndex);
  if (ofHidden) warnings.unshift(ofHidden);
  const raw = asGiven[found.sheetIndex]?.rows ?? [];
  const owners = ownersOf(raw, found.headerRow, EMPLOYER);
  // Whom the company has paid before are its own, in whichever project.
  if (owners.length && !owners.every(isWorkplaceName) && !rows.every(({ name }) => paidBefore(name)))
    warnings.unshift(
      `Listede birden çok şirketin personeli olabilir: ${listeMetni(owners, NAMES_SHOWN)}. Bu şirkette çalışmayanları silin.`,
    );
  const merged = titles.flatMap((title, column) => {
    const isFilled = sheet.rows.some(
      (row, at) =>
        at > found.headerRow + 1 &&
        cellText(row[column]) &&
        !cellText(raw[at]?.[column]) &&
        row[column] === sheet.rows[at - 1]?.[column],
    );
    return isFilled && cellText(title) && title === raw[found.headerRow]?.[column]
      ? [`“${cellText(title)}”`]
      : [];
  });
  if (merged.length)
    warnings.push(`${listeMetni(merged, NAMES_SHOWN)}: boş hücreler üstlerindekiyle aynı sayıldı.`);
  const names = new Set(rows.filter(({ days }) => partOf(days) === 1).map(({ name }) => foldText(name)));
  for (const other of sheets) {
    const told = layoutOf(other.rows) ? [] : toldElsewhere(other, names, period);
    if (told.length)
      warnings.push(
        `“${other.name}” sayfası okunmadı, ama ayı tam çalışmayanları anlatıyor olabilir (${listeMetni(told, NAMES_SHOWN)}); günlerini ve o günlerin brütünü denetleyin.`,
      );
  }
  // Our own table of a month is made for the next one.
  const title = base?.isMonthEnd
    ? undefined
    : otherMonthInTitle(sheet.rows.slice(0, found.headerRow).flat(), period);
  if (title)
    warnings.unshift(
      `Listenin başlığı “${title}”, ama ${formatMonth(period)} için okundu: kümülatif matrah ve günler listenin ayınındır. Dönemi değiştirip dosyayı yeniden okuyun ya da doğru ayın listesini yükleyin.`,
    );
  const { month = period } = tables[found.sheetIndex] ?? {};
  if (month !== period && !title)
    warnings.unshift(
      `Listede ${formatMonth(period)} yok; ${formatMonth(month)} ayınınkiler okundu. Ücretleri, günleri ve matrahı denetleyin.`,
    );
  const measure = base?.isMonthEnd ? undefined : otherMeasureOf(sheet, found.headerRow);
  if (measure)
    warnings.unshift(
      `“${measure}” yazıyor; tutarlar ${formatMonth(period)} ayının lira ücreti sayıldı. Değilse düzeltin.`,
    );
  const ofBonuses = titlesOf(sheet).find(
    (text) => OF_BONUSES.test(normalizeImportText(text)) && !NAMES_PARTS.test(text),
  );
  if (ofBonuses && !earnings.extras.length)
    warnings.unshift(
      `“${ofBonuses}” yazıyor, ama tutarlar ayın ücreti sayıldı. İkramiyeyse ayın bordrosunda ek ödemelere yazın; ayrı hesaplanırsa asgari ücret istisnası iki kez uygulanır.`,
    );
  if (isOfOtherMonth(sheet.name, period))
    warnings.unshift(
      `"${sheet.name}" sayfası okundu; ${formatMonth(period)} listesi değilse doğrusunu seçin.`,
    );
  const shared = new Set([...sharedMonths(rows, period).keys()].map(({ name }) => name));
  const ownRows = [...repeated].filter((name) => !shared.has(name));
  const changed = ownRows.filter((name) => hasBothPremiums(rows.filter((row) => row.name === name)));
  const others = ownRows.filter((name) => !changed.includes(name));
  if (shared.size)
    warnings.push(
      `${listeMetni([...shared], NAMES_SHOWN)}: ay içinde emekli olup çalışmayı sürdürmüş sayıldı; primleri satır satır, asgari ücret istisnası bir kez hesaplanır. Ayrı kişilerse adlarını farklı yazın.`,
    );
  if (changed.length)
    warnings.push(
      `${listeMetni(changed, NAMES_SHOWN)} hem emekli hem emekli olmayan satırda; ay içinde emekli olduysa her satıra kendi prim gününü yazın, yoksa ayrı ayrı hesaplanır.`,
    );
  if (others.length)
    warnings.push(
      `${listeMetni(others, NAMES_SHOWN)} listede birden fazla satırda ve ayrı ayrı hesaplanır; aynı ücretse fazlasını silin, ayrı ücretlerse satırları birleştirin.`,
    );
  const bonuses = earnings.extras.filter(({ column }) => below.some((row) => minorIn(row[column]) > 0));
  if (open.length && !base?.isMonthEnd)
    warnings.push(
      `${listeMetni(
        bonuses.map(({ column }) => `“${cellText(titles[column])}”`),
        bonuses.length,
      )} ${earnings.holdsExtras ? `“${cellText(titles[earnings.column])}” tutarının içinde sayıldı; ayrıca ödendiyse brüte ekleyin` : `“${cellText(titles[earnings.column])}” tutarına eklendi; onun içindeyse brütten düşün`} (${listeMetni(
        open.map(({ name }) => name),
        NAMES_SHOWN,
      )}).`,
    );
  const countsDays = columns.days !== undefined || columns.missingDays !== undefined;
  const partMonths =
    countsDays || base?.isMonthEnd ? null : readPartMonths(rows, sources, found.headings, payrollsOf);
  if (partMonths?.isCorrected) {
    const payrolls = payrollsOf(rows);
    const read = rows.map(({ name }, at) => ({
      name,
      rows: sources[at] ?? [],
      payroll: payrolls[at] ?? null,
    }));
    const paid = columnsOfExtras(earnings.extras);
    warnings.push(...heldAgainstList(titles, found.headings, paid, read).notes);
  } else warnings.push(...best.people.sums.notes);
  warnings.push(...(partMonths?.notes ?? []), ...notesOf(taken, reading, openBase, least, paidBefore));
  if (unused.length) warnings.push(`Şu sütunlar okunmadı: ${unused.join(', ')}.`);
  return {
    rows,
    skippedRows: skipped.length,
    readFrom: readFrom(rows, reading),
    warnings,
    titles: [sheet.name, ...sheet.rows.slice(0, found.headerRow).flat().map(cellText)].filter(Boolean),
    untold: untoldIn(reading, rows),
    openDegrees: withOpenDegree(taken, found),
    reckonsBases: reading.holdsMonth || typeof base?.less === 'function',
  };
}
