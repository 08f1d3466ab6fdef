/*
 * Turns the issues of a cash check into findings, one for one and in the same order.
 */
import type { CashIssue } from '#shared/contracts/nakit/common.ts';
import { withReadableDays } from '#shared/text/dates.ts';
import { type FindingItem, onemOf, type SeverityMap } from './item.ts';

const ONEM_NAKIT_KONTROL: SeverityMap = { hata: 'yuksek', uyari: 'orta' };

/**
 * The key falls back from subject to source record to title. A sourceId without a table still goes
 * into restsOn, but sourceRef needs both parts.
 */
export const nakitKontrolBulgulari = (issues: readonly CashIssue[]): FindingItem[] =>
  issues.map(({ code, title, severity, message, subjectId, sourceTable, sourceId }) => ({
    anahtar: `nakit:${code}:${subjectId ?? sourceId ?? title}`,
    severity: onemOf(ONEM_NAKIT_KONTROL, severity) ?? 'bilgi',
    title,
    description: withReadableDays(message),
    action: 'Kaynak kaydı açıp düzeltin; program kayıtları kendiliğinden düzeltmez veya silmez.',
    basis: null,
    sourceRef: sourceTable && sourceId ? `${sourceTable}:${sourceId}` : null,
    ...(sourceId && { restsOn: [sourceId] }),
  }));
