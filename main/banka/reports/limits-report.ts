/*
 * Reports the active bank limit records with totals for each currency and the points that need
 * attention. The content function lists the rows, pairs each by id with its loaded open limit, and
 * lets findingsOf check usage, overruns, lapse and report age. The resulting texts serve twice, as
 * findings and as the warning section. Amounts are held in minor units, and null means not
 * entered, which is kept apart from zero throughout.
 */
import { LIMIT_SOURCE_LABELS } from '#shared/banka/kayit/vocabulary.ts';
import { type EngineLimit, toEngineLimit } from '#shared/banka/kredi/records.ts';
import { findeksBalances, lapsedText, overrunsOf, usageBand } from '#shared/banka/limit/findeks.ts';
import { FINDEKS_MAX_AGE_DAYS, LIMIT_AMOUNTS } from '#shared/banka/limit/thresholds.ts';
import { BANK_ROUTES } from '#shared/banka/routes.ts';
import { daysBetween, localDateIso } from '#shared/dates/iso-date.ts';
import { type MoneyItem, totalOf } from '#shared/money/bucket.ts';
import { byCurrency } from '#shared/money/currency-order.ts';
import { D, ZERO } from '#shared/money/decimal.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { BANK_LIMITS_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { TableSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { formatPercent } from '#shared/text/display.ts';
import { atOpenBank, type BankLimitRow, listBankLimits } from '../../db/stores/banka/bank-limits.ts';
import { listFilter } from '../records/writer.ts';
import { loadOpenLimits } from '../risk/risk-data.ts';
import {
  BANK_PARAM,
  CURRENCY_PARAM,
  companyColumn,
  createBankReport,
  type Finding,
  moneyCell,
  warningSection,
} from './bank-report.ts';

/**
 * The checks are independent, so one record can yield several findings. Amounts for the usage
 * check come from the stored row, while overruns and lapse are read from the engine record, so
 * both must describe the same limit.
 */
function findingsOf(
  { companyId, reportDate, currency, totalLimitMinor: limit, totalRiskMinor: risk }: BankLimitRow,
  record: EngineLimit,
  name: string,
  asOf: string,
): Finding[] {
  const findings: Finding[] = [];
  // A null limit or risk is reported as missing. A limit of zero passes this test but fails the
  // next one, which avoids dividing by zero and gives no usage finding.
  if (limit === null || risk === null) findings.push(['orta', `${name}: toplam limit veya risk girilmemiş.`]);
  else if (limit) {
    // Both amounts are in minor units of the same currency, so they need no conversion: a risk of
    // 900000 on a limit of 1000000 gives 0.9.
    const usage = D(risk).dividedBy(limit);
    const band = usageBand(usage);
    if (band !== 'normal')
      findings.push([
        band === 'asim' ? 'yuksek' : 'orta',
        `${name}: limit kullanımı ${formatPercent(usage)}.`,
      ]);
  }
  // Passing this record alone keeps the balances free of other records, so each overrun text
  // belongs to the limit named in front of it.
  const { banks } = findeksBalances([record], companyId, currency);
  const overruns = banks.flatMap((bank) => overrunsOf(bank, currency));
  findings.push(...overruns.map((text): Finding => ['yuksek', `${name}: ${text}`]));
  if (record.lapsedOn) findings.push(['orta', lapsedText(name, record.lapsedOn)]);
  // If no day count can be derived, the age becomes 0 and no finding follows. The comparison is
  // strict: an age equal to the threshold is still accepted, one day more is reported.
  const age = daysBetween(reportDate, asOf) ?? 0;
  if (age > FINDEKS_MAX_AGE_DAYS.value)
    findings.push(['orta', `${name}: rapor ${age} günlük; yeni Findeks raporunu girin.`]);
  return findings;
}

/** One row for each currency: they are never added together. */
function totalsTable(rows: readonly BankLimitRow[], nameOf: (row: BankLimitRow) => string): TableSection {
  // An amount not entered adds zero to the sum but names its record as unknown, so the total keeps
  // track of what it lacks instead of passing the gap off as a real zero.
  const item = (row: BankLimitRow, minor: number | null): MoneyItem => ({
    sources: [],
    ...(minor === null ? { amount: ZERO, unknown: nameOf(row) } : { amount: fromMinor(minor) }),
  });
  // Two TRY records and one USD record give two rows. Limit and risk are summed separately, so a
  // record missing only its risk still counts fully in the limit total.
  return {
    type: 'table',
    heading: 'Toplam limit ve risk',
    columns: [
      { key: 'currency', label: 'Para birimi' },
      { key: 'limit', label: 'Toplam limit', type: 'para' },
      { key: 'risk', label: 'Toplam risk', type: 'para' },
    ],
    rows: byCurrency(rows).map(([currency, own]) => ({
      currency,
      limit: figureCell(totalOf(own.map((row) => item(row, row.totalLimitMinor))), currency),
      risk: figureCell(totalOf(own.map((row) => item(row, row.totalRiskMinor))), currency),
    })),
  };
}

export const createLimitsReport = () =>
  createBankReport({
    code: BANK_LIMITS_REPORT_CODE,
    subject: 'Limit ve Findeks',
    description:
      'Aktif limit kayıtları: grup, toplam, nakit ve gayrinakdi limit ve riskler, rapor tarihleriyle.',
    route: BANK_ROUTES.limits,
    params: [BANK_PARAM, CURRENCY_PARAM],
    source: 'Aktif limit kayıtları',
    // The table shows a null amount as not entered, as its source note says. LIMIT_AMOUNTS
    // supplies both the column keys and the row fields to read, so a key there must exist on
    // BankLimitRow.
    content(scope) {
      const { reader, bankName, companyName, multiCompany } = scope;
      const rows = listBankLimits(
        reader.db,
        listFilter(reader, scope.filter, ['aktif']),
        atOpenBank(reader.db),
      );
      // The company comes first only when the scope spans several companies, where bank and
      // currency alone could fit more than one record.
      const nameOf = (row: BankLimitRow) =>
        `${multiCompany ? `${companyName(row.companyId)} · ` : ''}${bankName(row.bankId)} ${row.currency}`;
      const asOf = localDateIso(reader.nowDate);
      // Only the company ids are needed from this call; null is turned into undefined, the form in
      // which loadOpenLimits receives no company restriction.
      const { companyIds } = listFilter(reader, scope.filter, []);
      // No bank or currency filter is passed here, so the map may hold more limits than the rows
      // listed. The lookup by id picks out the matching ones.
      const open = new Map(
        loadOpenLimits(reader.db, companyIds ?? undefined, asOf).map((limit) => [limit.id, limit]),
      );
      // A row with no entry among the open limits is converted directly, so it still goes through
      // the same checks.
      const findings = rows.flatMap((row) =>
        findingsOf(row, open.get(row.id) ?? toEngineLimit(row), nameOf(row), asOf),
      );
      return {
        sections: [
          ...(rows.length ? [totalsTable(rows, nameOf)] : []),
          {
            type: 'table',
            heading: 'Limit kayıtları',
            landscape: true,
            columns: [
              ...companyColumn(scope),
              { key: 'bank', label: 'Banka' },
              { key: 'reportDate', label: 'Rapor tarihi', type: 'tarih' },
              ...LIMIT_AMOUNTS.map(([key, label]) => ({ key, label, type: 'para' }) as const),
              { key: 'source', label: 'Kaynak' },
            ],
            rows: rows.map((row) => ({
              company: companyName(row.companyId),
              bank: bankName(row.bankId),
              reportDate: row.reportDate,
              ...Object.fromEntries(LIMIT_AMOUNTS.map(([key]) => [key, moneyCell(row[key], row.currency)])),
              source: LIMIT_SOURCE_LABELS[row.source],
            })),
            source: 'Boş tutar girilmemiştir, sıfır değildir. Grup rakamı şirketler arasında toplanmaz.',
          },
          ...warningSection(
            'Dikkat isteyen kayıtlar',
            findings.map(([, text]) => text),
          ),
        ],
        empty: !rows.length && 'aktif limit kaydı yok.',
        verdict: `${rows.length} aktif limit kaydı incelendi.`,
        findings,
        steps: findings.length
          ? ['Güncel Findeks raporunu alıp ilgili bankaların kayıtlarını düzenleyin.']
          : [],
      };
    },
  });
