// Whether a corporation's return has the tax of its base.
import { provisionalRateOn } from '#shared/beyanname/estimates/parameters.ts';
import { OF_PRODUCTION } from '#shared/beyanname/estimates/provisional-tax.ts';
import { storedTotals } from '#shared/beyanname/records/totals.ts';
import { Decimal } from '#shared/money/decimal.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { lawDayWithin } from '#shared/parametre/tax-year.ts';
import { parameterDecimal, resolveParameter } from '#shared/parametre/versions.ts';
import { isFarm, isManufacturer } from '#shared/sirket/companies/nace.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import { formatPercent, formatTRY } from '#shared/text/display.ts';
import { foldChars } from '#shared/text/folding.ts';
import { financeByActivity } from '#shared/vergi/corporation-kinds.ts';
import { KV_KODLARI } from '#shared/vergi/parameter-codes.ts';
import type { Db } from '../../db/connection.ts';
import { linesOfAccounts } from '../../db/stores/analiz/trial-balance-lines.ts';
import { guncelMizan } from '../../db/stores/analiz/trial-balances.ts';
import type { DeclarationRow } from '../../db/stores/beyanname/declarations.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { companyYears, namedFiscalYear, paysIncomeTaxOn } from '../../db/stores/sirket/fiscal-years.ts';
import { listFiscalPeriods } from '../../db/stores/sirket/periods.ts';
import { listIncentiveCertificates } from '../../db/stores/tesvik/yatirim/certificates.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';

/** Some programs print whole lira. */
const ROUNDED = 10;

type FiledReturn = Pick<DeclarationRow, 'companyId' | 'kind' | 'periodLabel' | 'periodId' | 'totalsJson'>;

/** The fiscal year in which a return lies, and the last day that it declares. */
function declaredDays(db: Db, { companyId, kind, periodLabel, periodId }: FiledReturn) {
  if (kind === 'kurumlar') {
    const year = namedFiscalYear(db, companyId, Number(periodLabel), periodId);
    return { year, endDate: year.endDate };
  }
  const years = companyYears(db, companyId);
  const quarter = years.taxQuarterNamed(periodLabel);
  return quarter ? { year: years.fiscalYearAt(quarter.startDate), endDate: quarter.endDate } : null;
}

const SOLD_ABROAD = /\b(?:ihrac|yurt ?disi)/;

/** What the books of a year tell of earnings that are taxed lower; null without any. */
function soldInYear(db: Db, companyId: string, { startDate, endDate }: Days) {
  const books = listFiscalPeriods(db, companyId).flatMap((period) =>
    period.startDate <= endDate && period.endDate >= startDate
      ? (guncelMizan(db, companyId, period.id) ?? [])
      : [],
  );
  if (!books.length) return null;
  return {
    isExporter: books.some(({ id }) =>
      linesOfAccounts(db, id, ['60']).some(
        ({ accountCode, accountName }) =>
          accountCode.startsWith('601') || SOLD_ABROAD.test(foldChars(accountName)),
      ),
    ),
    isProducer: books.some(({ id }) => linesOfAccounts(db, id, OF_PRODUCTION, 1).length > 0),
  };
}

/**
 * Why a return's tax can't be that of its base (KVK md. 32). A lower rate needs exports, production or a certificate: it is
 * doubted where neither the books nor the company's activity nor its records know of any.
 */
export function rateContradiction(db: Db, row: FiledReturn): string | null {
  const { companyId } = row;
  const { matrahMinor, hesaplananMinor, ticariKarMinor = 0, kkegMinor = 0 } = storedTotals(row);
  const days = declaredDays(db, row);
  if (!matrahMinor || hesaplananMinor === undefined || !days) return null;
  const { year, endDate } = days;
  const [base, tax] = [fromMinor(matrahMinor), fromMinor(hesaplananMinor)];
  const { set } = legalParameterSet(db);
  const lawDay = lawDayWithin(year, endDate);
  const rateOf = (code: string) => parameterDecimal(resolveParameter(set, code, lawDay));
  const isPerson = paysIncomeTaxOn(db, companyId, endDate);
  const { naceCode } = getCompany(db, companyId) ?? {};
  const isFinance = financeByActivity(naceCode) === 'evet';
  const taxpayer = isPerson ? 'kisi' : isFinance ? 'finans' : 'kurum';
  const full =
    row.kind === 'gecici'
      ? parameterDecimal(provisionalRateOn(set, lawDay, taxpayer))
      : rateOf(isFinance ? KV_KODLARI.finansOran : KV_KODLARI.genelOran);
  if (!full) return null;
  const isTaxAt = (rate: Decimal | null | undefined) =>
    Boolean(rate && base.times(rate).minus(tax).abs().lte(ROUNDED));
  if (isTaxAt(full)) return null;
  const [ofExports, ofProduction, ofOffering] = [
    KV_KODLARI.ihracatIndirimi,
    KV_KODLARI.uretimIndirimi,
    KV_KODLARI.halkaArzIndirimi,
  ].map(rateOf);
  const told = `${formatTRY(base)} × ${formatPercent(full)} = ${formatTRY(base.times(full))}, beyannamede ${formatTRY(tax)} yazıyor`;
  const wrong = `Hesaplanan vergi matrahın vergisi değil: ${told} (${isPerson ? 'GVK mük. md. 120' : 'KVK md. 32'}).`;
  if (isPerson) return wrong;
  if (tax.gt(base.times(full))) {
    // Who builds and runs public works, and some who lend, pay more; what reliefs left untaxed owes the minimum.
    const others = [KV_KODLARI.yidKoiOran, KV_KODLARI.finansOran].map(rateOf);
    const minimum = rateOf(KV_KODLARI.asgariOran)?.times(fromMinor(ticariKarMinor + kkegMinor));
    return others.some(isTaxAt) || minimum?.plus(ROUNDED).gte(tax) ? null : wrong;
  }
  // A company's first sale of shares and a certified workshop stand in no trial balance.
  if ([ofProduction, ofOffering].some((points) => points && isTaxAt(full.minus(points)))) return null;
  if (listIncentiveCertificates(db, { companyIds: [companyId] }).length) return null;
  const sold = soldInYear(db, companyId, year);
  const isMaker = isManufacturer(naceCode);
  const isProducer = isMaker || isFarm(naceCode) || (sold?.isProducer ?? isMaker === null);
  const ofOthers = (sold?.isExporter ?? true) ? full.minus(ofExports ?? 0) : full;
  const ofMakers = rateOf(KV_KODLARI.uretimOrani) ?? ofOthers.minus(ofProduction ?? 0);
  const lowest = isProducer ? Decimal.min(ofOthers, ofMakers) : ofOthers;
  return lowest.lt(full) && base.times(lowest).minus(ROUNDED).lte(tax)
    ? null
    : `${wrong} Daha düşük oran ihracat ya da üretim kazancı veya yatırım teşvik belgesi ister; kayıtlarda buna yeten bir kazanç ya da belge yok.`;
}
