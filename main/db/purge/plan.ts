import { type SchemaTable, schemaTables } from '../schema/description.ts';
import { COMPANY_COLUMN_PATTERN } from '../stores/linkage.ts';

const ROOT = 'companies';

/** Tell what happened, also to a company that is gone. The audit trail is a chain: nobody takes a link out of it. */
export const COMPANY_PURGE_TRAIL_TABLES: ReadonlySet<string> = new Set(['audit_log', 'record_history']);

/** What all companies share and what belongs to the installation. A company's own settings go by their keys. */
export const COMPANY_PURGE_KEY_TABLES: ReadonlySet<string> = new Set([
  'backup_log',
  'banks',
  'crypto_rates',
  'destek_call_deadlines',
  'destek_calls',
  'destek_compat_rules',
  'destek_program_criteria',
  'destek_program_docs',
  'destek_program_terms',
  'destek_program_tiers',
  'destek_program_versions',
  'destek_programs',
  'destek_tier_rules',
  'fx_rates',
  'jobs_log',
  'legal_parameters',
  'login_attempts',
  'mevzuat_analiz_parcalari',
  'mevzuat_analizleri',
  'mevzuat_arastirmalari',
  'mevzuat_belgeleri',
  'mevzuat_bulten_alicilari',
  'mevzuat_degisiklik_kartlari',
  'mevzuat_eslemeleri',
  'mevzuat_etkileri',
  'mevzuat_gazete_sayilari',
  'mevzuat_izleme_secimleri',
  'mevzuat_maddeleri',
  'mevzuat_satir_notlari',
  'mevzuat_surumleri',
  'notification_preferences',
  'notification_quiet_hours',
  'parameter_packages',
  'ratio_thresholds',
  'recovery_keys',
  'remember_tokens',
  'report_templates',
  'role_permissions',
  'sector_datasets',
  'settings',
  'source_profiles',
  'tax_calendar',
  'tgb_report_templates',
  'used_reset_approvals',
  'user_module_access',
  'user_permissions',
  'users',
]);

/** Through this column a row belongs to a company. */
export interface PurgeSeed {
  table: string;
  column: string;
}

/** Through this column a row belongs to a row of another table. */
export interface PurgeEdge {
  child: string;
  childColumn: string;
  parent: string;
  parentColumn: string;
}

/** Where a company's data lies, read from the schema: a new table is part of it at once. */
export interface CompanyPurgePlan {
  /** Each before the tables to which it refers. */
  tables: readonly string[];
  seeds: readonly PurgeSeed[];
  edges: readonly PurgeEdge[];
  columns: ReadonlyMap<string, ReadonlySet<string>>;
}

let cached: CompanyPurgePlan | undefined;

export function companyPurgePlan(): CompanyPurgePlan {
  cached ??= buildPurgePlan(schemaTables());
  return cached;
}

/** `schema` names its tables in order. */
export function buildPurgePlan(schema: readonly SchemaTable[]): CompanyPurgePlan {
  const candidates = schema.filter(
    ({ name }) =>
      name !== ROOT && !COMPANY_PURGE_TRAIL_TABLES.has(name) && !COMPANY_PURGE_KEY_TABLES.has(name),
  );
  const seeds = candidates.flatMap(seedsOf);
  const members = membersOf(candidates, seeds);
  const edges = members.flatMap((table) => edgesOf(table, members));
  return {
    tables: deletionOrder(members, edges),
    seeds,
    edges,
    columns: new Map(members.map(({ name, columns }) => [name, new Set(columns)])),
  };
}

function seedsOf({ name: table, columns, fks }: SchemaTable): PurgeSeed[] {
  const refersToCompany = (column: string) =>
    fks.some(({ parent, columns: own }) => parent === ROOT && own.length === 1 && own[0] === column);
  return columns
    .filter((column) => COMPANY_COLUMN_PATTERN.test(column) || refersToCompany(column))
    .sort()
    .map((column) => ({ table, column }));
}

/** The tables with a company's column, and all that hang on them. */
function membersOf(candidates: readonly SchemaTable[], seeds: readonly PurgeSeed[]): SchemaTable[] {
  const members = new Set(seeds.map(({ table }) => table));
  for (let known = -1; known < members.size; ) {
    known = members.size;
    for (const { name, fks } of candidates)
      if (fks.some(({ parent }) => members.has(parent))) members.add(name);
  }
  return candidates.filter(({ name }) => members.has(name));
}

const edgesOf = ({ name: child, fks }: SchemaTable, members: readonly SchemaTable[]): PurgeEdge[] =>
  fks
    .filter(({ parent }) => members.some(({ name }) => name === parent))
    .flatMap(({ columns, parent, parentColumns }) =>
      columns.map((childColumn, index) => ({
        child,
        childColumn,
        parent,
        parentColumn: parentColumns[index] ?? 'id',
      })),
    );

/** Children first. Where tables refer to each other in a circle, the first by name breaks it. */
function deletionOrder(members: readonly SchemaTable[], edges: readonly PurgeEdge[]): string[] {
  const parentsFirst: string[] = [];
  let waiting = members.map(({ name }) => name);
  while (waiting.length) {
    const blocked = new Set(
      edges
        .filter(({ child, parent }) => child !== parent && waiting.includes(parent))
        .map(({ child }) => child),
    );
    const free = waiting.filter((name) => !blocked.has(name));
    const taken = free.length ? free : waiting.slice(0, 1);
    parentsFirst.push(...taken);
    waiting = waiting.filter((name) => !taken.includes(name));
  }
  return parentsFirst.reverse();
}
