/*
 * Keeps the setting that decides whether a user's entry needs another person's approval, and
 * reports it together with the state of the ledger. The setting is read at the moment a version is
 * entered and fixes the status that version starts with. Saving the policy writes only the
 * setting, so versions already stored keep their status.
 */
import { z } from 'zod';
import type { InputOf } from '#shared/contracts/define.ts';
import type { ParameterPolicy, parametreAyarKaydet } from '#shared/contracts/parametre/defter.ts';
import { PARAMETER_FEED_STATUS_LABELS } from '#shared/parametre/feed/announcement.ts';
import { AUTO_APPROVER } from '#shared/parametre/ledger/authors.ts';
import { BUILT_IN_VERSION } from '#shared/parametre/seeds/version.ts';
import { findParameterConflicts } from '#shared/parametre/versions.ts';
import type { Db } from '../../db/connection.ts';
import { listParameterPackages } from '../../db/stores/parametre/parameter-packages.ts';
import { getSetting, getSettingRow, putSetting } from '../../db/stores/settings.ts';
import type { HandlerContext } from '../../router/context.ts';
import { readState } from '../feed/state.ts';
import { legalParameterSet } from '../parameter-set.ts';

export const PARAMETER_POLICY_SETTING_KEY = 'parametre.onayPolitikasi';

/** Off until someone switches it on: an office of one has no second pair of eyes. */
const approvalRequired = (db: Db): boolean =>
  z.object({ approvalRequired: z.boolean() }).safeParse(getSetting(db, PARAMETER_POLICY_SETTING_KEY)).data
    ?.approvalRequired ?? false;

/** How a version that the caller enters starts. */
export function userEntryState(ctx: HandlerContext) {
  const entry = { enteredBy: ctx.requireUser().id, sourceKind: 'duzenlenmis' } as const;
  // With the policy on, no approver is filled in, and the entry waits for one while already in
  // use. With it off, the entry is approved at once under an automatic mark and not under the
  // user's name.
  return approvalRequired(ctx.db)
    ? ({ ...entry, status: 'dogrulanmali', verification: 'dogrulanmali' } as const)
    : ({
        ...entry,
        status: 'onayli',
        verification: 'onayli',
        approvedBy: AUTO_APPROVER.duzenleme,
        approvedAt: ctx.now,
      } as const);
}

export function buildPolicy(db: Db): ParameterPolicy {
  const { lastSuccessAt, lastStatus } = readState(db);
  const { source, set, unverified } = legalParameterSet(db);
  // The uncertain count is given only when the parameter set was read from the table; for another
  // source it is 0.
  return {
    approvalRequired: approvalRequired(db),
    version: getSettingRow(db, PARAMETER_POLICY_SETTING_KEY)?.version ?? 0,
    lastOfficialCheckAt: lastSuccessAt,
    lastOfficialCheckLabel: lastStatus && PARAMETER_FEED_STATUS_LABELS[lastStatus],
    builtinVersion: BUILT_IN_VERSION,
    installedPackageVersion:
      listParameterPackages(db).find(({ version }) => !version.startsWith('yerlesik'))?.version ?? null,
    uncertainCount: source === 'tablo' ? unverified : 0,
    conflictCount: findParameterConflicts(set).length,
  };
}

export function savePolicy(
  { version, reason, ...policy }: InputOf<typeof parametreAyarKaydet>,
  ctx: HandlerContext,
) {
  // Must be read before the save, or the audit entry would show the new policy on both sides.
  const before = { approvalRequired: approvalRequired(ctx.db) };
  // Version 0 means that the caller saw no stored policy, so no expected version is passed; from 1
  // on it is.
  putSetting(ctx.repo, PARAMETER_POLICY_SETTING_KEY, policy, {
    reason,
    ...(version > 0 && { expectedVersion: version }),
  });
  ctx.audit({
    entityTable: 'settings',
    entityId: PARAMETER_POLICY_SETTING_KEY,
    before,
    after: policy,
    reason,
  });
  return buildPolicy(ctx.db);
}
