/*
 * Turns an incentive's definition into a row for display, with its status on a given day and its
 * rules as Turkish text. catalogRow puts it together from the other functions and splits the
 * conditions into those that need an answer and those that only inform.
 */
import { formatDateTR } from '../../text/dates.ts';
import { criteriaOf, type EligibilityDefinition } from './catalog.ts';
import { CATALOG_STATUS_LABELS, type CatalogStatus } from './labels.ts';

export function catalogStatus(
  { verification, validFrom, validTo, hireWindow }: EligibilityDefinition,
  asOf: string,
): CatalogStatus {
  // An unconfirmed incentive keeps this status whatever the dates say, so it must be tested first.
  if (verification === 'resmi-teyit-bekliyor') return verification;
  if (asOf < validFrom) return 'baslamadi';
  if (validTo && asOf > validTo) return 'sona-erdi';
  // Still in force for those hired earlier; only new hires are too late. The last day itself is
  // still open.
  return hireWindow?.to && asOf > hireWindow.to ? 'yeni-alim-kapandi' : 'yururlukte';
}

function durationText({ durationKind, durationMonths }: EligibilityDefinition): string {
  if (durationKind === 'suresiz') return 'Süresiz ya da programın yürürlük süresiyle sınırlı.';
  // A fixed kind without a number of months falls through to the text for a varying duration.
  if (durationKind === 'sabit' && durationMonths) return `${durationMonths} ay (sigortalı başına).`;
  return 'Sigortalıya ya da belgeye göre değişir; SGK kaydındaki ya da belgedeki ay sayısı çalışan bazında girilir.';
}

function hireWindowText({ hireWindow }: EligibilityDefinition): string | null {
  if (!hireWindow) return null;
  const { from, fromExclusive, to } = hireWindow;
  const parts = [
    from && `${formatDateTR(from)} ${fromExclusive ? 'tarihinden sonra' : 've sonrası'}`,
    to && `${formatDateTR(to)} tarihine kadar`,
  ];
  return `İşe giriş: ${parts.filter(Boolean).join(', ')}`;
}

/**
 * The conditions of the definition are replaced by its criteria, which leave out the informative
 * ones and the one met by the quota.
 */
export function catalogRow(definition: EligibilityDefinition, asOf: string) {
  const status = catalogStatus(definition, asOf);
  return {
    ...definition,
    status,
    statusLabel: CATALOG_STATUS_LABELS[status],
    hireWindowText: hireWindowText(definition),
    durationText: durationText(definition),
    information: definition.conditions.filter((_, position) => definition.infoConditions.includes(position)),
    conditions: criteriaOf(definition).map((criterion) => ({ ...criterion, auto: criterion.auto !== null })),
  };
}
