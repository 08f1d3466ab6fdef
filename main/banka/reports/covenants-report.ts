/*
 * Reports the active covenants with their last measurement. The content function joins the stored
 * covenants with the loans of the current day through covenantListItems, then derives the table,
 * the explanations, the findings and the suggested step from that one row list. A covenant without
 * a measurement stays in the report and is handled separately in both the cells and the findings.
 */
import { COVENANT_BASIS_LABELS, COVENANT_RESULT_LABELS } from '#shared/banka/kayit/vocabulary.ts';
import {
  covenantExplanation,
  formatMargin,
  formatMeasuredValue,
  ruleText,
} from '#shared/banka/kovenant/texts.ts';
import { BANK_ROUTES } from '#shared/banka/routes.ts';
import type { Covenant } from '#shared/contracts/banka/covenants.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { findRatioDefinition } from '#shared/oran/library/library.ts';
import { BANK_COVENANTS_REPORT_CODE } from '#shared/rapor/codes.ts';
import { listCovenants } from '../../db/stores/banka/covenants.ts';
import { covenantListItems } from '../covenants/last-measurement.ts';
import { loansOn } from '../covenants/measure.ts';
import { listFilter } from '../records/writer.ts';
import { BANK_PARAM, commentSection, companyColumn, createBankReport, type Finding } from './bank-report.ts';

/**
 * The map needs an entry for each measurement result because findingOf indexes it directly. A
 * priority takes effect only when covenantExplanation returns a text, so the entry for uygun does
 * not by itself create a finding.
 */
const PRIORITIES = { ihlal: 'kritik', sinirda: 'yuksek', olculemedi: 'orta', uygun: 'orta' } as const;

/**
 * Returns an array so that flatMap can drop covenants with nothing to say. No measurement gives
 * one 'orta' finding; a measured covenant gives one finding if it has an explanation, otherwise
 * none. A breach with an explanation, for example, becomes a 'kritik' entry.
 */
function findingOf(covenant: Covenant, bankName: string): Finding[] {
  const { name, lastMeasurement: last } = covenant;
  if (!last) return [['orta', `${name}: henüz ölçüm yok.`]];
  const text = covenantExplanation(covenant, bankName);
  return text ? [[PRIORITIES[last.result], text]] : [];
}

/**
 * Without a measurement only the result cell is set, and value, margin and period stay absent from
 * the row. A stale measurement keeps its old figures and result label, with a note that the rule
 * has changed since. A missing margin is passed on as it is, without formatting.
 */
function measuredCells({ lastMeasurement: last }: Covenant) {
  if (!last) return { result: 'Henüz ölçüm yok' };
  return {
    value: formatMeasuredValue(last.value, last.unit, last.result),
    margin: last.margin && formatMargin(last.margin, last.unit),
    result: COVENANT_RESULT_LABELS[last.result] + (last.stale ? ' (kural değişti)' : ''),
    period: `${last.periodLabel} · sürüm ${last.runNo}`,
  };
}

export const createCovenantsReport = () =>
  createBankReport({
    code: BANK_COVENANTS_REPORT_CODE,
    subject: 'Kovenantlar',
    description: 'Aktif kovenantlar, kuralları, son ölçümleri ve ihlal ya da sınırda olanların açıklaması.',
    route: BANK_ROUTES.covenants,
    params: [BANK_PARAM],
    source: 'Kovenant kayıtları ve kaydedilmiş son ölçümleri',
    content(scope) {
      const { reader, bankName, companyName } = scope;
      // The loans are taken for the local calendar date of the reader's clock, and the covenants
      // are limited to the status 'aktif' within the scope's filter.
      const rows = covenantListItems(
        loansOn(reader.db, localDateIso(reader.nowDate)),
        listCovenants(reader.db, listFilter(reader, scope.filter, ['aktif'])),
      );
      // A stale measurement counts as unmeasured here, so one covenant whose rule changed is
      // enough to suggest measuring again, even if it produces no finding. With no rows, some
      // returns false and no step is given.
      const unmeasured = rows.some(({ lastMeasurement: last }) => !last || last.stale);
      return {
        sections: [
          {
            type: 'table',
            heading: 'Kovenantlar ve son ölçümleri',
            landscape: true,
            columns: [
              ...companyColumn(scope),
              { key: 'name', label: 'Kovenant' },
              { key: 'bank', label: 'Banka' },
              { key: 'metric', label: 'Metrik' },
              { key: 'rule', label: 'Kural' },
              { key: 'basis', label: 'Ölçüm tabanı' },
              { key: 'value', label: 'Değer', align: 'right' },
              { key: 'margin', label: 'Eşiğe uzaklık', align: 'right' },
              { key: 'result', label: 'Sonuç' },
              { key: 'period', label: 'Dönem' },
            ],
            rows: rows.map((row) => ({
              company: companyName(row.companyId),
              name: row.name,
              bank: bankName(row.bankId),
              metric: findRatioDefinition(row.metricCode)?.name ?? row.metricCode,
              rule: ruleText(row),
              basis: COVENANT_BASIS_LABELS[row.basis],
              ...measuredCells(row),
            })),
          },
          ...commentSection(
            'Açıklamalar',
            rows.flatMap((row) => covenantExplanation(row, bankName(row.bankId)) ?? []),
          ),
        ],
        empty: !rows.length && 'aktif kovenant kaydı yok.',
        verdict: `${rows.length} aktif kovenant incelendi.`,
        findings: rows.flatMap((row) => findingOf(row, bankName(row.bankId))),
        steps: unmeasured ? ['Banka Görüşme Dosyası ekranında kovenant ölçümlerini kaydedin.'] : [],
      };
    },
  });
