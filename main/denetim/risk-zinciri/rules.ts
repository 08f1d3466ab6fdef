/*
 * Keeps the risk rules that a company defines for itself, as one list per company under a settings
 * key. A change reads the stored list, checks the rule's version and status against it and only
 * then writes the item back. A rule is active, paused or archived, and only active ones count
 * towards the limit.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  type analizGelismisKuralDurum,
  type analizGelismisKuralEkle,
  type analizGelismisKuralGuncelle,
  type RiskRule,
  riskRuleSchema,
} from '#shared/contracts/denetim/risk-zinciri.ts';
import { RISK_RULE_LIMITS } from '#shared/denetim/risk-zinciri/labels.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import {
  assertVersion,
  type CompanyList,
  changedStamps,
  createdStamps,
  readList,
  writeItem,
} from '../../oran/advanced/company-list.ts';
import { assertDecimal, assertKnownMetric } from '../../oran/advanced/sector-entries.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireActiveCompany } from '../../router/guards.ts';

/**
 * riskChainTrace reads the settings row by this same key, so rules stored under another form of it
 * would be lost to both.
 */
export const RISK_RULES_KEY = (companyId: string): string => `analiz.risk-kurallari.${companyId}`;

const RULES: CompanyList<RiskRule> = { key: RISK_RULES_KEY, item: riskRuleSchema, label: 'Risk kuralı' };
const { maxActiveRules } = RISK_RULE_LIMITS.value;

export const listStoredRules = (ctx: Pick<HandlerContext, 'db' | 'logger'>, companyId: string): RiskRule[] =>
  readList(ctx, RULES, companyId);

/**
 * With exactly maxActiveRules active rules the list is full; with one fewer, one more still fits.
 */
const isFull = (ctx: HandlerContext, companyId: string) =>
  listStoredRules(ctx, companyId).filter(({ status }) => status === 'aktif').length >= maxActiveRules;

const requireRule = (ctx: HandlerContext, companyId: string, id: string, version: number): RiskRule =>
  assertVersion(
    listStoredRules(ctx, companyId).find((rule) => rule.id === id),
    version,
    RULES.label,
  );

/**
 * The threshold is text with a decimal point: '1.2' passes and '1,2' is refused.
 */
function assertRuleFields({ threshold, metricCode }: Pick<RiskRule, 'threshold' | 'metricCode'>): void {
  assertDecimal(threshold, 'threshold', 'Eşik');
  assertKnownMetric(metricCode);
}

export function createRule(
  { companyId, ...fields }: InputOf<typeof analizGelismisKuralEkle>,
  ctx: HandlerContext,
): RiskRule {
  requireActiveCompany(ctx, companyId);
  assertRuleFields(fields);
  if (isFull(ctx, companyId))
    throw new ZvError(
      'DOGRULAMA',
      `Bir şirket için en çok ${maxActiveRules} etkin kural tanımlanabilir; kullanılmayan kuralları durdurun veya arşive alın.`,
    );
  // The status comes last in the spread, so a new rule starts active whatever the other fields
  // hold.
  return writeItem(ctx, RULES, companyId, { ...createdStamps(ctx), ...fields, status: 'aktif' });
}

export function updateRule(
  { companyId, id, version, ...fields }: InputOf<typeof analizGelismisKuralGuncelle>,
  ctx: HandlerContext,
): RiskRule {
  requireActiveCompany(ctx, companyId);
  assertRuleFields(fields);
  // The version is checked before the status, so a stale edit of an archived rule is reported as a
  // version conflict.
  const rule = requireRule(ctx, companyId, id, version);
  if (rule.status === 'arsiv')
    throw new ZvError('DOGRULAMA', 'Arşivdeki kural düzenlenemez; önce arşivden çıkarın.');
  return writeItem(ctx, RULES, companyId, { ...rule, ...fields, ...changedStamps(ctx, rule) });
}

export function setRuleStatus(
  { companyId, id, version, status, reason }: InputOf<typeof analizGelismisKuralDurum>,
  ctx: HandlerContext,
): RiskRule {
  // Only activation needs an active company; rules of an archived company can still be paused or
  // archived.
  if (status === 'aktif') requireActiveCompany(ctx, companyId);
  const rule = requireRule(ctx, companyId, id, version);
  if (rule.status === status) throw new ZvError('DOGRULAMA', 'Kural zaten bu durumda.');
  if (status === 'arsiv' && !ctx.hasPermission('delete'))
    throw new ZvError('YETKI_YOK', "Kuralı arşive almak için 'Arşivleme ve silme' yetkisi gerekir.", {
      permission: 'delete',
    });
  // The rule being activated can't be among those counted, because an active one was already
  // turned away above.
  if (status === 'aktif' && isFull(ctx, companyId))
    throw new ZvError('DOGRULAMA', `Bir şirket için en çok ${maxActiveRules} etkin kural olabilir.`);
  return writeItem(ctx, RULES, companyId, { ...rule, status, ...changedStamps(ctx, rule) }, reason);
}
