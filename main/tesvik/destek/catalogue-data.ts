/*
 * Shapes catalogue records for display and gathers what needs attention in them. Each of the three
 * dto functions adds judgements to a stored row, such as whether a version can be used in
 * calculations or a call takes applications, worked out when the row is converted. The attention
 * list uses the same tests for sources but reads the active records itself, so it doesn't depend
 * on what a caller has loaded.
 */
import type { DestekCagri, DestekKural } from '#shared/contracts/tesvik/destek/programs.ts';
import type { DestekSurum } from '#shared/contracts/tesvik/destek/versions.ts';
import { callAcceptsApplications, callStatusOn, ended } from '#shared/tesvik/destek/program/card-state.ts';
import { missingSourcesOf, versionCalculable } from '#shared/tesvik/destek/program/sources.ts';
import { isSourcedRule } from '#shared/tesvik/destek/supports/compat.ts';
import type { Db } from '../../db/connection.ts';
import {
  type DestekCallRow,
  type DestekCompatRuleRow,
  type DestekProgramRow,
  type DestekProgramVersionRow,
  listDestekCalls,
  listDestekCompatRules,
  listDestekPrograms,
  listDestekProgramVersions,
} from '../../db/stores/tesvik/destek/catalogue.ts';

export const versionDto = (version: DestekProgramVersionRow): DestekSurum => ({
  ...version,
  missingSources: missingSourcesOf(version),
  calculable: versionCalculable(version),
});

/** As it stands today; without its programme it takes no applications. */
export const callDto = (
  call: DestekCallRow,
  program: DestekProgramRow | undefined,
  today: string,
): DestekCagri => ({
  ...call,
  statusToday: callStatusOn(call, today),
  acceptsApplications: program !== undefined && callAcceptsApplications(call, program, today),
});

/**
 * An archived rule is never verified, even with its source on record.
 */
export const ruleDto = (rule: DestekCompatRuleRow): DestekKural => ({
  ...rule,
  verified: rule.status === 'aktif' && isSourcedRule(rule),
});

/** What somebody should look at in the catalogue, whatever its list shows. */
export function catalogAttention(db: Db, today: string): string[] {
  const active = { statuses: ['aktif'] as const };
  const versions = listDestekProgramVersions(db, active);
  // Built from active versions, so a programme whose versions are all archived counts as having
  // none.
  const withVersion = new Set(versions.map(({ programId }) => programId));
  const findings: [number, string][] = [
    [
      versions.filter((version) => missingSourcesOf(version).length).length,
      'program sürümünün kaynağı ya da doğrulaması eksik; bu sürümlerle yapılan hiçbir hesap "Hesaplanamadı" olarak kalır.',
    ],
    [
      listDestekCompatRules(db, active).filter((rule) => !isSourcedRule(rule)).length,
      'uyumluluk kuralının dayanağı yok; bu kurallar "doğrulanmalı" sayılır.',
    ],
    [
      listDestekPrograms(db, active).filter(({ id }) => !withVersion.has(id)).length,
      'programın henüz sürüm kaydı yok.',
    ],
    [
      listDestekCalls(db, active).filter((call) => callStatusOn(call, today) === 'acik' && ended(call, today))
        .length,
      'çağrı "Açık" görünüyor ama kapanış tarihi geçmiş; çağrı statüsünü güncelleyin.',
    ],
  ];
  // A count of zero drops its sentence; a count of 3 is put in front of it, and the result is one
  // string per finding.
  return findings.flatMap(([count, sentence]) => (count ? `${count} ${sentence}` : []));
}
