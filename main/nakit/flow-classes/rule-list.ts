// A company's rules are one versioned list among its settings.
import { z } from 'zod';
import {
  type StoredStatementRule,
  storedStatementRuleSchema,
} from '#shared/contracts/nakit/statement-rules.ts';
import { applicableRules } from '#shared/nakit/ekstre/rules/rules.ts';
import type { Db } from '../../db/connection.ts';
import type { RepoContext } from '../../db/history/save.ts';
import { getSettingRow, putSetting } from '../../db/stores/settings.ts';
import type { Logger } from '../../runtime/log/logger.ts';

export const STATEMENT_RULES_KEY = (companyId: string): string => `ekstre.kurallar.${companyId}`;

export interface RuleList {
  key: string;
  rules: StoredStatementRule[];
  version: number | null;
  corrupt: boolean;
  /** Items that are no rules; they are written back as they are. */
  invalid: unknown[];
}

const listSchema = z.object({ items: z.array(z.unknown()) });

function itemsOf(json: string): unknown[] | undefined {
  try {
    return listSchema.safeParse(JSON.parse(json)).data?.items;
  } catch {
    return undefined;
  }
}

export function parseRow(db: Db, companyId: string): RuleList {
  const key = STATEMENT_RULES_KEY(companyId);
  const row = getSettingRow(db, key);
  const items = row ? itemsOf(row.valueJson) : [];
  const list: RuleList = { key, rules: [], version: row?.version ?? null, corrupt: !items, invalid: [] };
  for (const item of items ?? []) {
    const { data: rule } = storedStatementRuleSchema.safeParse(item);
    if (rule) list.rules.push(rule);
    else list.invalid.push(item);
  }
  return list;
}

/** Puts the rule in the place of its earlier form, or at the end. */
export function writeRule(
  repo: RepoContext,
  list: RuleList,
  rule: StoredStatementRule,
  reason?: string,
): void {
  const rules = new Map([...list.rules, rule].map((one) => [one.id, one]));
  const items = [...rules.values(), ...list.invalid];
  putSetting(repo, list.key, { items }, { expectedVersion: list.version ?? undefined, reason });
}

/** A damaged list never keeps a statement from being shown. */
export function loadActiveStatementRules(db: Db, companyId: string, logger?: Logger): StoredStatementRule[] {
  const { key, rules, corrupt, invalid } = parseRow(db, companyId);
  if (corrupt || invalid.length)
    logger?.warn('Ekstre kuralları okunurken bozuk kayıt atlandı.', {
      key,
      corrupt,
      invalidItems: invalid.length,
    });
  return applicableRules(rules);
}
