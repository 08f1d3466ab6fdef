// What the forms of support files at an institution have in common.
import { labelOptions } from '#kit/form/label-options.ts';
import type { ContractField } from '#kit/form/use-contract-form.tsx';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { isIsoDate, localDateIso } from '#shared/dates/iso-date.ts';
import { holdsOn } from '#shared/dates/span.ts';

/**
 * Taken from the output of the catalogue operation, so a change to that contract surfaces here as
 * a type error.
 */
export type ProgramCards = OperationOutput<'destekKatalog.kartlar'>['cards'];

/**
 * A select that must be answered: it has no label for an empty choice, and initial may preselect
 * one of the keys.
 */
export const choice = (
  key: string,
  label: string,
  labels: Readonly<Record<string, string>>,
  initial?: string,
): ContractField => ({ key, label, kind: 'select', required: true, options: labelOptions(labels), initial });

/**
 * Unlike choice, this one isn't required, and emptyLabel names the state in which nothing is
 * picked.
 */
export const optionalChoice = (
  key: string,
  label: string,
  labels: Readonly<Record<string, string>>,
  emptyLabel: string,
): ContractField => ({ key, label, kind: 'select', emptyLabel, options: labelOptions(labels) });

export const date = (key: string, label: string): ContractField => ({ key, label, kind: 'date' });
export const text = (key: string, label: string): ContractField => ({ key, label, kind: 'text' });
export const money = (key: string, label: string): ContractField => ({ key, label, kind: 'money' });

/**
 * Either end of the span may be null. Dates are ISO strings, which is why plain string comparison
 * puts them in order further down.
 */
interface Edition {
  id: string;
  status: 'aktif' | 'arsiv';
  effectiveFrom: string | null;
  effectiveTo: string | null;
}

const isInForce = ({ effectiveFrom, effectiveTo }: Edition, day: string) =>
  holdsOn({ from: effectiveFrom, to: effectiveTo }, day);

/**
 * The version under which the file was applied for, today's while it wasn't yet. What it rests on already stays while it
 * keeps its programme, unless another one was in force on the day of the application.
 */
export function versionFor(
  programId: unknown,
  cards: readonly { program: { id: string }; versions: readonly { version: Edition }[] }[],
  row: { programId: string | null; versionId: string | null } | undefined,
  appliedOn: unknown,
): string | null {
  // No programme chosen means no version, even if the row still has one.
  if (!programId) return null;
  const card = cards.find(({ program }) => program.id === programId);
  // An unknown programme gives an empty list and no error; a new file then ends with null.
  const versions = (card?.versions ?? []).map(({ version }) => version);
  const inUse = versions.filter(({ status }) => status === 'aktif');
  // A missing or malformed application date falls back to the local day of today.
  const day = isIsoDate(appliedOn) ? appliedOn : localDateIso(new Date());
  // Only active versions can be picked for a file anew; archived ones matter solely as the version
  // a file already has.
  const ofDay = inUse.find((version) => isInForce(version, day));
  // Their list begins with the latest.
  const nearest = ofDay ?? inUse.find(({ effectiveFrom }) => effectiveFrom !== null && effectiveFrom <= day);
  // With versions from 2025-01-01 and from 2024-01-01 to 2024-06-30, an application on 2024-09-10
  // falls in the gap and takes the 2024 one, the first that had begun. For 2023-05-01 none had
  // begun, so the last in the list, the oldest, is used.
  if (!row?.versionId || row.programId !== programId) return (nearest ?? inUse.at(-1))?.id ?? null;
  // Searched among all versions, archived ones included, because a file may rest on one that is no
  // longer in use.
  const own = versions.find(({ id }) => id === row.versionId);
  // Four things must hold before a file moves: its version is known, a real application date is
  // given, that version wasn't in force then, and an active one was. If its version ended
  // 2024-06-30 and the next began 2024-07-01, an application on 2024-09-10 moves it to the next.
  // Without a date it stays.
  return own && ofDay && isIsoDate(appliedOn) && !isInForce(own, day) ? ofDay.id : row.versionId;
}

interface NamedProgram {
  programId: string | null;
  programCode: string | null;
  programName: string | null;
  callId: string | null;
  callTitle: string | null;
}

/** The list holds what is in use; a file stays with what it has, also once that is archived. */
const withOwn = (
  options: { value: string; label: string }[],
  id: string | null | undefined,
  label: string,
) =>
  !id || options.some(({ value }) => value === id)
    ? options
    : [{ value: id, label: `${label} (arşivde)` }, ...options];

/**
 * Without a row the id is undefined and withOwn returns the options untouched, so the label built
 * from missing names is never shown. The calls of all given programmes are listed together, and
 * the programme code in front tells them apart.
 */
export const programFields = (cards: ProgramCards, row?: NamedProgram): ContractField[] => [
  {
    key: 'programId',
    label: 'Program',
    kind: 'select',
    emptyLabel: 'Seçilmedi',
    options: withOwn(
      cards.map(({ program }) => ({ value: program.id, label: `${program.code} · ${program.name}` })),
      row?.programId,
      `${row?.programCode} · ${row?.programName}`,
    ),
    ...(!cards.length && { hint: 'Kurumun kayıtlı programı yok; önce Destek Kataloğu ekranında ekleyin.' }),
  },
  {
    key: 'callId',
    label: 'Çağrı',
    kind: 'select',
    emptyLabel: 'Seçilmedi',
    options: withOwn(
      cards.flatMap(({ program, versions }) =>
        versions.flatMap(({ calls }) =>
          calls.map(({ call }) => ({ value: call.id, label: `${program.code} · ${call.title}` })),
        ),
      ),
      row?.callId,
      `${row?.programCode} · ${row?.callTitle}`,
    ),
  },
];
