/*
 * Names the states an audit action can be in, tells open ones from settled ones, and gives the
 * address of the action tab on the tax risk screen.
 */
import { TAX_RISK_ROUTE } from '../../oran/beneish-zones.ts';

/** "kabul": the risk is accepted as it is. */
export const AUDIT_ACTION_STATUSES = ['acik', 'suruyor', 'kapandi', 'kabul'] as const;
export type AuditActionStatus = (typeof AUDIT_ACTION_STATUSES)[number];

export const AUDIT_ACTION_STATUS_TEXT: Readonly<Record<AuditActionStatus, string>> = {
  acik: 'Açık',
  suruyor: 'Sürüyor',
  kapandi: 'Kapandı',
  kabul: 'Risk kabul edildi',
};

/**
 * An accepted risk counts as settled, just like 'kapandi'.
 */
export const isOpenAuditAction = (status: AuditActionStatus): boolean =>
  status === 'acik' || status === 'suruyor';

export const ACTION_PLAN_ROUTE = `${TAX_RISK_ROUTE}?sekme=aksiyon`;
