// What users write into the ledger. A value is never changed: an edit is a new version with its own first day.

import type { InputOf } from '#shared/contracts/define.ts';
import {
  BASIS_MAX_LENGTH,
  type parametreDuzenle,
  type parametreEkle,
  type parametreKaynakGuncelle,
} from '#shared/contracts/parametre/defter.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { normalizeParameterValue } from '#shared/parametre/ledger/normalize-value.ts';
import { type LegalValueType, PARAMETER_VALUE_TYPE_LABELS } from '#shared/parametre/record-values.ts';
import { usualEnd } from '#shared/parametre/usual-end.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { legalParameters } from '../../db/schema/index.ts';
import {
  type LegalParameterRow,
  listLegalParameterVersions,
} from '../../db/stores/parametre/legal-parameters.ts';
import type { HandlerContext } from '../../router/context.ts';
import { lawChanges } from '../law-changes.ts';
import { userEntryState } from './policy.ts';
import { auditOf, requireVersion } from './status-changes.ts';
import { isActive, recordOf } from './view.ts';

/**
 * Brings typed text into the form the ledger stores, so that "0,30" typed for a rate becomes
 * "0.30". A refusal is tied to the value field, where the form can show it.
 */
function storedValue(valueType: LegalValueType, typed: string): string {
  const normalized = normalizeParameterValue(valueType, typed);
  if (!normalized.ok) throw fieldError('value', normalized.message);
  return normalized.value;
}

/**
 * Two active versions with the same first day could contradict each other with nothing to choose
 * between them. A passive version does not hold its day, so the caller may pass the whole history
 * of the code.
 */
function assertFreeStart(versions: readonly LegalParameterRow[], validFrom: string): void {
  if (versions.some((version) => isActive(version) && version.validFrom === validFrom))
    throw fieldError(
      'validFrom',
      `Bu kod için ${formatDateTR(validFrom)} yürürlük tarihli bir sürüm zaten var. Farklı bir yürürlük tarihi seçin veya önce o sürümü pasife alın.`,
    );
}

export function addVersion(input: InputOf<typeof parametreEkle>, ctx: HandlerContext) {
  const versions = listLegalParameterVersions(ctx.db, { code: input.code });
  // An active version fixes the value type of its code. If there is none, the input is compared
  // with itself and passes, so a code that is new or wholly passive may take any type.
  const { valueType } = versions.find(isActive) ?? input;
  if (valueType !== input.valueType)
    throw fieldError(
      'valueType',
      `Bu kodun değer türü “${PARAMETER_VALUE_TYPE_LABELS[valueType]}”; yeni sürümü aynı türde girin.`,
    );
  const value = storedValue(valueType, input.value);
  assertFreeStart(versions, input.validFrom);
  // An end the user gives wins; otherwise it follows the pattern of the earlier versions. A
  // KIDEM_TAVANI value that starts on 2027-01-01 gets 2027-06-30 this way.
  const validTo = input.validTo ?? usualEnd(versions, input.code, input.validFrom);
  // The derived fields come after the input and replace what was typed, above all the raw value.
  const row = saveWithHistory(
    legalParameters,
    { ...input, validTo, value, ...userEntryState(ctx) },
    ctx.repo,
    input.note ?? 'Yeni sürüm',
  );
  const { code, validFrom, status } = row;
  ctx.audit({ ...auditOf(row), after: { code, value, validFrom, status } });
  // Comes after the save, so the legislation marks are settled only for a value that is really in
  // the ledger.
  lawChanges.get().settle(ctx.repo, code, row.validFrom);
  return recordOf(ctx, row);
}

export function editParameter({ reason, ...input }: InputOf<typeof parametreDuzenle>, ctx: HandlerContext) {
  const { code, validFrom } = input;
  const versions = listLegalParameterVersions(ctx.db, { code });
  // An active version is the better model, but a code whose versions are all passive can still be
  // edited from the first one listed.
  const reference = versions.find(isActive) ?? versions[0];
  if (!reference)
    throw fieldError(
      'code',
      'Bu parametre kodu defterde yok. Yeni bir parametre tanımlamak için “Yeni sürüm” düğmesini kullanın.',
    );
  // The user types only the value and its dates; what describes the parameter is copied, so an
  // edit cannot change its type or unit.
  const { category, name, valueType, unit } = reference;
  const value = storedValue(valueType, input.value);
  assertFreeStart(versions, validFrom);
  // The default basis quotes the previous one, which may itself be such a quotation. Repeated
  // edits make it longer each time, hence the cut to the permitted length.
  const basis = (input.basis ?? `Kullanıcı düzenlemesi; önceki dayanak: ${reference.basis}`).slice(
    0,
    BASIS_MAX_LENGTH,
  );
  const note = `Kullanıcı düzenlemesi: ${reason}`;
  const row = saveWithHistory(
    legalParameters,
    {
      ...input,
      validTo: input.validTo ?? usualEnd(versions, code, validFrom),
      category,
      name,
      valueType,
      unit,
      value,
      basis,
      note,
      changeReason: reason,
      ...userEntryState(ctx),
    },
    ctx.repo,
    note,
  );
  // "Before" describes the version that served as the model, which is another row than the audited
  // one: for example 0.25 from 2025-01-01 before, 0.30 from 2026-01-01 after.
  ctx.audit({
    ...auditOf(row),
    before: { code, value: reference.value, validFrom: reference.validFrom },
    after: { code, value, validFrom, status: row.status },
    reason,
  });
  lawChanges.get().settle(ctx.repo, code, row.validFrom);
  return recordOf(ctx, row);
}

/**
 * Unlike the two functions above, this updates an existing row: its id and the version the user
 * saw go into the save.
 */
export function updateSourceRecord(
  { id, version, reason, conditions, ...fields }: InputOf<typeof parametreKaynakGuncelle>,
  ctx: HandlerContext,
) {
  const { code, validFrom } = requireVersion(ctx, id);
  // Conditions have three cases: undefined leaves the stored ones alone, null or an empty list
  // clears them, and a filled list is stored as JSON.
  const change = {
    ...fields,
    ...(conditions !== undefined && {
      conditionsJson: conditions?.length ? JSON.stringify(conditions) : null,
    }),
  };
  // Null counts as a change because it clears a field; only undefined means that the field was not
  // sent.
  const alanlar = Object.entries(change).flatMap(([field, value]) => (value === undefined ? [] : field));
  if (!alanlar.length) throw new ZvError('DOGRULAMA', 'Değiştirilecek bir kaynak alanı seçilmedi.');
  // Added after the test for an empty change, which these two fields would otherwise always pass.
  // The date also matters to dueValues: a typed value checked on or after the day the official one
  // came is no longer reported as differing.
  const checked = { checkedAt: localDateIso(ctx.nowDate), checkedBy: ctx.requireUser().id };
  const row = saveWithHistory(
    legalParameters,
    { id, version, ...change, ...checked },
    ctx.repo,
    `Kaynak kaydı güncellendi: ${reason}`,
  );
  // The audit entry names the changed fields but does not hold their contents.
  ctx.audit({ ...auditOf(row), before: { code, validFrom }, after: { code, validFrom, alanlar }, reason });
  return recordOf(ctx, row);
}
