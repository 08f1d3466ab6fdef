/*
 * Turns row counts per table into the list of record groups that go with a company, each with a
 * Turkish label and a sum. Every table lands in exactly one group: the first in the fixed list
 * that names it or one of its prefixes, else the closing catch-all. The caller supplies the
 * counts, and nothing here reads or deletes records. Labels of single tables come from
 * companyTableLabel, whose prefix list is separate from the one here, so a new module's prefix may
 * be wanted in both.
 */
import { defined } from '../../money/defined.ts';
import { companyTableLabel } from './table-labels.ts';

/**
 * A table belongs to a group by its exact name or by the start of its name; either list may be
 * left out.
 */
interface PurgeGroup {
  key: string;
  label: string;
  tables?: readonly string[];
  /** Begin the names of further tables. */
  prefixes?: readonly string[];
}

/**
 * One group of the result: `count` is the sum of the counts in `tables`, which keep the order in
 * which the caller gave them.
 */
export interface PurgeGroupCount {
  key: string;
  label: string;
  count: number;
  tables: { table: string; label: string; count: number }[];
}

/** The first group that takes a table has it. */
export const COMPANY_PURGE_GROUPS = defined<readonly PurgeGroup[]>(
  [
    { key: 'donem', label: 'Dönemler ve dönem kilitleri', tables: ['fiscal_periods', 'period_locks'] },
    {
      key: 'mizan',
      label: 'Mizanlar',
      tables: ['trial_balances', 'trial_balance_lines', 'data_quality_checks'],
    },
    {
      key: 'fis',
      label: 'Fiş ve defter kayıtları',
      tables: [
        'book_entries',
        'book_list_answers',
        'book_summaries',
        'ledger_batches',
        'ledger_entries',
        'import_runs',
        'import_run_keys',
      ],
    },
    { key: 'kaynak', label: 'Kaynaklar ve kopyaları', prefixes: ['source_', 'data_sources'] },
    {
      key: 'belge',
      label: 'Belgeler, yüklenen dosyalar ve raporlar',
      tables: ['uploaded_files', 'customer_documents', 'generated_reports', 'scheduled_reports', 'share_log'],
    },
    {
      key: 'gorev',
      label: 'Görevler ve bildirimler',
      tables: ['tasks', 'alerts', 'kpi_alerts', 'wizard_drafts'],
    },
    {
      key: 'analiz',
      label: 'Analizler ve mali tablolar',
      tables: [
        'analysis_runs',
        'analysis_findings',
        'ratio_results',
        'financial_scores',
        'compliance_results',
        'tax_risk_results',
        'financial_statements',
        'financial_statement_lines',
        'statement_line_sources',
        'qualitative_ratings',
        'forecast_scenarios',
        'management_balance_sheets',
        'management_bs_items',
        'income_plans',
        'calc_snapshots',
        'calculations',
        'tasdik_evaluations',
      ],
      prefixes: ['audit_risk_'],
    },
    {
      key: 'banka',
      label: 'Banka, kredi ve ödeme kayıtları',
      tables: [
        'account_balances',
        'products',
        'installments',
        'collaterals',
        'insurances',
        'merchants',
        'offers',
        'renewals',
        'guarantee_returns',
        'covenants',
        'covenant_measurements',
        'manual_commissions',
        'payments',
        'payment_approvals',
        'cheques',
        'promissory_notes',
        'cashflow_items',
        'cash_plans',
      ],
      prefixes: ['bank_'],
    },
    {
      key: 'cari',
      label: 'Müşteriler, mutabakat ve tahsilat sözleri',
      tables: ['collection_promises'],
      prefixes: ['customer', 'reconciliation_'],
    },
    {
      key: 'tesvik',
      label: 'Teşvik, destek ve AR-GE kayıtları',
      prefixes: [
        'incentive_',
        'destek_',
        'arge_',
        'tgb_',
        'sgk_',
        'kos_',
        'tkd_',
        'istisna_',
        'ihrac_',
        'giris_',
        'contribution_',
        'diib_',
        'kv_',
        'dd_',
      ],
    },
    {
      key: 'vergi',
      label: 'Vergi, bordro ve beyan hesapları',
      tables: ['tax_calculations', 'payroll_calculations'],
      prefixes: ['ymm_', 'ofis_', 'kurulus_', 'merkez_'],
    },
    {
      key: 'grup',
      label: 'Şirketler arası hesaplar ve konsolidasyon',
      tables: ['intercompany_entries', 'group_eliminations', 'user_company_scope'],
    },
    { key: 'karar', label: 'Karar araçları ve yatırım dosyaları', prefixes: ['decision_', 'investment_'] },
  ],
  'Kullanıcının "şirketle birlikte ne silinir" sorusunu grup grup yanıtlar.',
  '2026-10-18',
);

/**
 * It has neither tables nor prefixes, so `takes` is false for it with any table; a table gets here
 * only when no other group wants it.
 */
const OTHER: PurgeGroup = { key: 'diger', label: 'Diğer kayıtlar' };

/**
 * The empty defaults let a group give just one of the two lists. A prefix matches literally:
 * 'customer' has no underscore and so takes "customers" as well as "customer_notes".
 */
const takes = ({ tables = [], prefixes = [] }: PurgeGroup, table: string) =>
  tables.includes(table) || prefixes.some((prefix) => table.startsWith(prefix));

/** Sums the counts up by what users call the records; the order is that of the groups. */
export function groupPurgeCounts(counts: readonly { table: string; count: number }[]): PurgeGroupCount[] {
  // The catch-all has to be in this list, and last: only groups listed here are put out, so
  // without it the counts of unmatched tables would vanish from the answer.
  const groups = [...COMPANY_PURGE_GROUPS.value, OTHER];
  // Order decides where two groups could take a table: "customer_documents" is named under 'belge'
  // and also begins with the 'customer' of 'cari', and goes to 'belge' because that stands first.
  // Moving groups can therefore move records.
  const groupOf = (table: string) => groups.find((group) => takes(group, table)) ?? OTHER;
  return groups.flatMap((group) => {
    // Groups are compared by identity, which works because `groupOf` returns the very objects of
    // `groups`.
    const tables = counts
      .filter(({ table }) => groupOf(table) === group)
      .map(({ table, count }) => ({ table, label: companyTableLabel(table), count }));
    const count = tables.reduce((total, entry) => total + entry.count, 0);
    // Presence counts, not the sum: a group whose tables all have 0 rows is still listed, one
    // without tables is dropped. With tasks 3 and alerts 2, 'gorev' comes out with 5.
    return tables.length ? [{ key: group.key, label: group.label, count, tables }] : [];
  });
}
