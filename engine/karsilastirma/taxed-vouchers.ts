// Vouchers whose tax is wrong by themselves: the returns follow the books, so no comparison with them tells.
import { FILLER } from '#shared/analiz/defter/ordinary-words.ts';
import { FIRM } from '#shared/analiz/defter/uncounted.ts';
import { type Decimal, ONE, ZERO } from '#shared/money/decimal.ts';
import { figure } from '#shared/money/figure.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { normalizeImportText } from '#shared/sheets/list-cells.ts';
import { isVatOf, ROUNDED_MINOR, vatRatesOn } from '#shared/sheets/vat-rates.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatTRY } from '#shared/text/display.ts';
import { foldChars } from '#shared/text/folding.ts';
import { toFigureDto } from '#shared/wire/figure-dto.ts';
import { type FindingItem, ONEM_KARSILASTIRMA } from '../bulgu/item.ts';
import {
  belongsTo,
  isLeftWhole,
  isTakenBack,
  isWhole,
  labelOf,
  listed,
  monthOfLine,
  sum,
  textOf,
  tutar,
  under,
  type VoucherLine,
  voucherOf,
} from './voucher-lines.ts';

/** Sold for export, or to travellers, who get their VAT back at the border. */
const TAXED_ALL_THE_SAME = /\bihrac\w* kayit|\bkayitli|\byolcu|\bturist|\btax ?free|\bbavul/;
const isExport = (line: VoucherLine) =>
  line.creditMinor > 0 && line.accountCode.startsWith('601') && !TAXED_ALL_THE_SAME.test(textOf(line));

/** VAT that a voucher adds to its exports. Of a whole day it has to be owed with them, too. */
function vatOnExports(lines: readonly VoucherLine[]): number {
  const exported = lines.filter(isExport);
  if (!exported.length || !isWhole(lines)) return 0;
  const vat = under(lines, /^391/);
  const others = under(lines, /^(60[0-2]|64[0-59]|67|2[56]|15|340)/).filter(
    (line) => line.creditMinor > 0 && !exported.includes(line),
  );
  if (lines[0]?.documentNo?.trim() && !others.length)
    return Math.max(sum(vat, 'creditMinor') - sum(under(lines, /^(19|39)/), 'debitMinor'), 0);
  const left = vat.map(({ creditMinor }) => creditMinor);
  for (const { creditMinor } of others) {
    const own = left.findIndex((minor) => isVatOf(minor, creditMinor));
    if (own >= 0) left.splice(own, 1);
  }
  const owed = new Set(under(lines, /^(1[0-36]|34)/).map(({ debitMinor }) => debitMinor));
  const found = left.find((minor) =>
    exported.some(({ creditMinor }) => isVatOf(minor, creditMinor) && owed.has(creditMinor + minor)),
  );
  return found ?? 0;
}

/** Those beside which VAT stands that may be theirs. */
export const perhapsTaxed = (
  exported: readonly VoucherLine[],
  vat: readonly VoucherLine[],
): VoucherLine[] => {
  const byVoucher = Map.groupBy(vat, voucherOf);
  return exported.filter(
    (line) =>
      isExport(line) &&
      byVoucher
        .get(voucherOf(line))
        ?.some(({ creditMinor }) => line.documentNo?.trim() || isVatOf(creditMinor, line.creditMinor)),
  );
};

/** Whoever mostly charges a lower rate there serves guests from abroad, as hotels do. */
const FEW = 2;
const isLowerRate = (voucher: readonly VoucherLine[], vatMinor: number) => {
  const percent = Math.max(...vatRatesOn(voucher[0]?.txDate ?? null));
  return vatMinor * 100 < sum(voucher.filter(isExport), 'creditMinor') * (percent - 1);
};

/** `lines` are the whole vouchers of the exports that are perhaps taxed, and of what may have taken their VAT back. */
export function exportsWithVat(
  exported: readonly VoucherLine[],
  lines: readonly VoucherLine[],
): FindingItem[] {
  const taxed = [...Map.groupBy(lines, voucherOf).values()]
    .map((voucher) => ({ voucher, vatMinor: vatOnExports(voucher) }))
    .filter(
      ({ voucher, vatMinor }) =>
        vatMinor > 0 &&
        !under(voucher, /^391/).some((line) => line.creditMinor > 0 && isTakenBack(line, lines)),
    );
  const lower = taxed.filter(({ voucher, vatMinor }) => isLowerRate(voucher, vatMinor)).length;
  const vouchers = new Set(exported.filter(isExport).map(voucherOf)).size;
  if (!taxed.length || (lower > FEW && lower * 2 > vouchers)) return [];
  const vatMinor = taxed.reduce((all, one) => all + one.vatMinor, 0);
  const texts = taxed.flatMap(({ voucher, vatMinor: minor }) => {
    const [line] = voucher.filter(isExport);
    const no = line?.documentNo?.trim();
    return line
      ? `${formatDateTR(line.txDate)} tarihli${no ? ` ${no} no.lu` : ''} kayıtta ${labelOf(line)} yanında ${formatTRY(fromMinor(minor))} KDV var`
      : [];
  });
  return [
    {
      anahtar: 'ihracat-kdv',
      severity: ONEM_KARSILASTIRMA.fark,
      title: `İhracata KDV hesaplanmış: ${formatTRY(fromMinor(vatMinor))}`,
      description: `${listed(texts)}. İhracat KDV’den istisnadır; beyan edilirse bu vergi boşuna ödenir.`,
      action:
        'Faturaya bakın: mal ya da hizmet ihracıysa 391 kaydını ve beyannameyi düzeltin. Türkiye’de yararlanılan bir hizmetse (konaklama gibi) KDV doğrudur; satışı 600 hesabına alın.',
      basis: 'KDVK md. 11/1-a ve 12',
      figures: [tutar('İhracata hesaplanan KDV', vatMinor)],
      sourceRef: null,
    },
  ];
}

const RENT = /\bkira(?!la)/;
const namesRent = (line: VoucherLine) => RENT.test(textOf(line));

const isTaxOf = (tax: VoucherLine, cost: VoucherLine, rate: Decimal) =>
  tax.creditMinor > 0 && rate.times(cost.debitMinor).minus(tax.creditMinor).abs().lte(ROUNDED_MINOR);

/** So many months with the tax prove that it belongs to the rent. */
const PROVING_MONTHS = 2;

/** Without those whose tax a later voucher holds, of one of them or of all, also beside that of its own rent. */
function withoutTaxedLater(
  doubted: readonly VoucherLine[],
  costs: readonly VoucherLine[],
  taxes: readonly VoucherLine[],
  rate: Decimal,
): readonly VoucherLine[] {
  // Who has paid the rent whole owes the tax of what it would have been.
  const rates = [rate, rate.div(ONE.minus(rate))];
  const isTax = (minor: number, some: readonly VoucherLine[]) =>
    rates.some((each) => each.times(sum(some, 'debitMinor')).minus(minor).abs().lte(ROUNDED_MINOR));
  const costsOf = Map.groupBy(costs, voucherOf);
  let open = doubted;
  for (const [voucher, ofVoucher] of Map.groupBy(taxes, voucherOf)) {
    const before = open.filter(({ txDate }) => txDate < (ofVoucher[0]?.txDate ?? ''));
    const minor = sum(ofVoucher, 'creditMinor');
    const restMinor =
      minor -
      rate
        .times(sum(costsOf.get(voucher) ?? [], 'debitMinor'))
        .round()
        .toNumber();
    const taxed = [before, ...before.map((cost) => [cost])].find(
      (some) => some.length && (isTax(minor, some) || isTax(restMinor, some)),
    );
    if (taxed) open = open.filter((cost) => !taxed.includes(cost));
  }
  return open;
}

/** An account's payments that are like those of which tax was withheld, in later months in which none was. */
export function unwithheldOf(
  costs: readonly VoucherLine[],
  taxes: readonly VoucherLine[],
  rate: Decimal,
): readonly VoucherLine[] {
  const byVoucher = Map.groupBy(taxes, voucherOf);
  const pairs = costs.flatMap((cost) => {
    const tax = byVoucher.get(voucherOf(cost))?.find((one) => isTaxOf(one, cost, rate));
    return tax ? [{ cost, tax }] : [];
  });
  const months = new Set(pairs.map(({ cost }) => monthOfLine(cost)));
  const [first] = [...months].sort();
  if (!first || months.size < PROVING_MONTHS) return [];
  const leastMinor = Math.min(...pairs.map(({ cost }) => cost.debitMinor)) / 2;
  // An account of its own also tells of a tax that is booked later in the month.
  const accounts = new Set(pairs.map(({ tax }) => tax.accountCode));
  const onAccounts = taxes.filter(
    ({ accountCode, creditMinor }) => creditMinor > 0 && accounts.has(accountCode),
  );
  const isOwn =
    sum(
      onAccounts.filter((tax) => months.has(monthOfLine(tax))),
      'creditMinor',
    ) === sum([...new Set(pairs.map(({ tax }) => tax))], 'creditMinor');
  const isWithheld = (cost: VoucherLine) =>
    taxes.some(
      (tax) =>
        tax.creditMinor > 0 &&
        monthOfLine(tax) === monthOfLine(cost) &&
        ((isOwn && accounts.has(tax.accountCode)) ||
          rate.times(cost.debitMinor).minus(tax.creditMinor).abs().lte(ROUNDED_MINOR)),
    );
  const doubted = costs.filter(
    (cost) =>
      cost.debitMinor >= leastMinor &&
      monthOfLine(cost) > first &&
      !months.has(monthOfLine(cost)) &&
      namesRent(cost) &&
      !isWithheld(cost),
  );
  const ownTaxes = new Set(pairs.map(({ tax }) => tax));
  return withoutTaxedLater(
    doubted,
    costs,
    onAccounts.filter((tax) => !ownTaxes.has(tax)),
    rate,
  );
}

/** Whether the rent was paid, or is owed, to somebody who reckons no VAT: what is moved from 180 or to 381 was or will be taxed there. */
export function isOfPerson(cost: VoucherLine, days: readonly VoucherLine[]): boolean {
  const voucher = days.filter((line) => voucherOf(line) === voucherOf(cost));
  const vat = under(voucher, /^191/).filter(({ debitMinor }) => debitMinor > 0);
  const moved = under(voucher, /^([1-4]8|37)/).filter(({ creditMinor }) => creditMinor > 0);
  const taxes = under(voucher, /^360/).filter(({ creditMinor }) => creditMinor > 0);
  return (
    isWhole(voucher) &&
    !isTakenBack(cost, days) &&
    ![...vat, ...moved, ...taxes].some((line) => belongsTo(line, cost)) &&
    !vat.some(({ debitMinor }) => isVatOf(debitMinor, cost.debitMinor)) &&
    !moved.some(({ creditMinor }) => creditMinor === cost.debitMinor)
  );
}

export function rentsWithoutTax(costs: readonly VoucherLine[], rate: Decimal): FindingItem[] {
  if (!costs.length) return [];
  const taxOf = (lines: readonly VoucherLine[]) =>
    lines.reduce((all, { debitMinor }) => all.plus(fromMinor(debitMinor)), ZERO).times(rate);
  const texts = costs.map(
    (cost) =>
      `${formatDateTR(cost.txDate)} ${labelOf(cost)} ${formatTRY(fromMinor(cost.debitMinor))}: ${formatTRY(taxOf([cost]))}`,
  );
  const missing = taxOf(costs);
  return [
    {
      anahtar: 'kira-stopaj',
      severity: ONEM_KARSILASTIRMA.fark,
      title: `Kiradan vergi kesilmemiş: ${formatTRY(missing)}`,
      description: `Önceki aylarda bu hesaptaki kiradan gelir vergisi kesilmiş (360), şu kayıtlarda ise ne kesinti ne KDV var: ${listed(texts)}. Kesilmeyen vergiden ödeyen sorumludur.`,
      action:
        'Kiraya verene bakın: gerçek kişiyse kesintiyi kaydedip muhtasar beyannameyi verin ya da düzeltin. Tutar net ödendiyse vergi brüt tutardan hesaplanır.',
      basis: 'GVK md. 94/5-a, KVK md. 15, VUK md. 11',
      figures: [{ label: 'Kesilmeyen vergi', figure: toFigureDto(figure(missing, [], { unit: 'para' })) }],
      sourceRef: null,
    },
  ];
}

/** Whom no tax is withheld from, and what is named after a rent without being one. */
const NO_PERSONS_RENT =
  /\b(?:pos|kasa(?:si)?|stopaj|damga|noter|harc|sozlesme|komisyon|emlakci|depozito|aidat|yardim|sertifika|gecikme|faiz|icra|belediye|hazine|milli emlak|defterdar|bakanli|universite|vakiflar|organize|osb|yansit\w*)/;

/** "OFİS KİRASI" of each month: one landlord's. */
const landlordOf = (cost: VoucherLine) =>
  [
    cost.accountCode,
    ...normalizeImportText(cost.description)
      .split(' ')
      .filter((word) => !FILLER.test(word)),
  ].join(' ');

/** A landlord's rents where neither his vouchers nor their months ever had a tax withheld that may be his. */
export function neverWithheldOf(
  costs: readonly VoucherLine[],
  taxes: readonly VoucherLine[],
  rate: Decimal,
): VoucherLine[] {
  const byVoucher = Map.groupBy(costs, voucherOf);
  const taxed = new Map(
    taxes.map((tax) => [tax, byVoucher.get(voucherOf(tax))?.find((cost) => isTaxOf(tax, cost, rate))]),
  );
  const rents = costs.filter(
    (cost) =>
      namesRent(cost) &&
      !NO_PERSONS_RENT.test(textOf(cost)) &&
      !FIRM.test(normalizeImportText(cost.description)),
  );
  return [...Map.groupBy(rents, landlordOf)].flatMap(([landlord, own]) => {
    const byMonth = Map.groupBy(own, monthOfLine);
    const isWithheld = (tax: VoucherLine) => {
      const of = taxed.get(tax);
      if (of) return landlordOf(of) === landlord;
      const ofMonth = byMonth.get(monthOfLine(tax)) ?? [];
      const paid = [sum(ofMonth, 'debitMinor'), ...ofMonth.map(({ debitMinor }) => debitMinor)];
      return (
        ofMonth.length > 0 &&
        (namesRent(tax) ||
          ofMonth.some((cost) => voucherOf(cost) === voucherOf(tax) && belongsTo(tax, cost)) ||
          // Of what was paid, or of that with the tax.
          [rate, rate.div(ONE.minus(rate))].some((share) =>
            paid.some((minor) => share.times(minor).minus(tax.creditMinor).abs().lte(ROUNDED_MINOR)),
          ))
      );
    };
    return taxes.some(isWithheld) ? [] : own;
  });
}

/** What a user answers of a landlord holds for all his months. */
export function rentsNeverTaxed(costs: readonly VoucherLine[], rate: Decimal): FindingItem[] {
  return [...Map.groupBy(costs, landlordOf)].flatMap(([landlord, own]) => {
    const [first, last] = [own[0], own.at(-1)];
    const minor = sum(own, 'debitMinor');
    const missing = fromMinor(minor).times(rate);
    return first && last
      ? {
          anahtar: `kira-sorusu:${landlord}`,
          severity: ONEM_KARSILASTIRMA.eslesmeyen,
          title: `Kirayı alan gerçek kişi mi: ${first.description?.trim() || labelOf(first)}`,
          description: `${formatDateTR(first.txDate)} gününden beri ${labelOf(first)} hesabına yazılan ${formatTRY(fromMinor(minor))} kirada ne KDV ne gelir vergisi kesintisi var. Kirayı alan gerçek kişi, dernek ya da vakıfsa ${formatTRY(missing)} kesilmeliydi; kesilmeyen vergiden ödeyen sorumludur.`,
          action:
            'Kira sözleşmesine bakın: kesinti gerekiyorsa kaydedip muhtasar beyannameyi verin ya da düzeltin, gerekmiyorsa bulguyu kabul edin. Tutar net ödendiyse vergi brüt tutardan hesaplanır.',
          basis: 'GVK md. 94/5, KVK md. 15, VUK md. 11',
          // The sum grows each month, which makes no new question of it.
          figures: [tutar('Son kira', last.debitMinor)],
          sourceRef: null,
        }
      : [];
  });
}

/** What is paid ahead for months. */
const RUNS_ON = /\b(kira(?!la)|sigorta|kasko|police|abone|aidat|bakim|lisans|pesin|yillik|12 ay)/;
/** "15.12.2026 - 15.12.2027" */
const SPAN = /\d{4}\W+\d{1,2}\W\d{1,2}\W(\d{4})\b/;
/** "2027 kasko", "2026-2027", "Ocak 2027", but no single day: that is when something is due. */
const YEARS = /(?<!\d\W\d{1,2}\W)\b20\d\d\b(?!\W\d{1,2}\W\d)/g;
const MONTHS_AHEAD = 12;
/** Of so many months an account's usual amount is known. */
const USUAL_MONTHS = 3;

function namedYear(line: VoucherLine): number {
  const text = foldChars(line.description ?? '');
  return Math.max(...[SPAN.exec(text)?.[1] ?? 0, ...(text.match(YEARS) ?? [])].map(Number));
}

/** Costs that their text gives to the next year, or that are twelve times what their account bears each month. */
export function costsAhead(costs: readonly VoucherLine[], lastYear: number): VoucherLine[] {
  const running = costs.filter((line) => line.debitMinor > 0 && RUNS_ON.test(textOf(line)));
  const placeOf = ({ accountCode }: VoucherLine, minor: number) => `${accountCode} ${minor}`;
  const alike = Map.groupBy(running, (line) => placeOf(line, line.debitMinor));
  const isOfYear = (line: VoucherLine): boolean => {
    const months = (alike.get(placeOf(line, line.debitMinor / MONTHS_AHEAD)) ?? []).map(monthOfLine);
    return new Set(months).size >= USUAL_MONTHS && months.some((month) => month < monthOfLine(line));
  };
  return running.filter((line) => {
    const year = namedYear(line);
    return year ? year === lastYear + 1 : isOfYear(line);
  });
}

/** Whether nothing of it was left for the next year. */
export const isWhollySpent = (cost: VoucherLine, days: readonly VoucherLine[]): boolean =>
  isLeftWhole(cost, days, /^[12]8/);

export function nextYearsCosts(costs: readonly VoucherLine[]): FindingItem[] {
  if (!costs.length) return [];
  const largest = costs.toSorted((a, b) => b.debitMinor - a.debitMinor);
  const minor = sum(costs, 'debitMinor');
  const texts = largest.map(
    (cost) =>
      `${formatDateTR(cost.txDate)} ${labelOf(cost)} “${cost.description?.trim() ?? ''}” ${formatTRY(fromMinor(cost.debitMinor))}`,
  );
  return [
    {
      anahtar: 'gelecek-yil-gideri',
      severity: ONEM_KARSILASTIRMA.fark,
      title: `Gelecek yıla uzanan gider bütünüyle bu yıla yazılmış: ${formatTRY(fromMinor(minor))}`,
      description: `${listed(texts)}. Gelecek yılın payı bu yılın gideri değildir; kâr ve geçici vergi o kadar düşük çıkar.`,
      action:
        'Sözleşmenin ya da poliçenin tarihlerine bakın; gelecek yıla düşen payı 180 (bir yıldan sonrasını 280) hesabına alın.',
      basis: 'VUK md. 283 ve 287',
      figures: [tutar('Gider yazılan tutar', minor)],
      sourceRef: null,
    },
  ];
}
