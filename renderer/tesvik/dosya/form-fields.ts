// What the forms of support files at an institution have in common.
import { labelOptions } from '#kit/form/label-options.ts';
import type { ContractField } from '#kit/form/use-contract-form.tsx';
import type { OperationOutput } from '#shared/contracts/registry.ts';

export type ProgramCards = OperationOutput<'destekKatalog.kartlar'>['cards'];

export const choice = (
  key: string,
  label: string,
  labels: Readonly<Record<string, string>>,
  initial?: string,
): ContractField => ({ key, label, kind: 'select', required: true, options: labelOptions(labels), initial });

export const optionalChoice = (
  key: string,
  label: string,
  labels: Readonly<Record<string, string>>,
  emptyLabel: string,
): ContractField => ({ key, label, kind: 'select', emptyLabel, options: labelOptions(labels) });

export const date = (key: string, label: string): ContractField => ({ key, label, kind: 'date' });
export const text = (key: string, label: string): ContractField => ({ key, label, kind: 'text' });
export const money = (key: string, label: string): ContractField => ({ key, label, kind: 'money' });

/** The version that the file already rests on, as long as it stays with its programme; else the one in use. */
export function versionFor(
  programId: unknown,
  cards: readonly {
    program: { id: string };
    versions: readonly { version: { id: string; status: 'aktif' | 'arsiv' } }[];
  }[],
  row: { programId: string | null; versionId: string | null } | undefined,
): string | null {
  if (!programId) return null;
  if (row?.versionId && row.programId === programId) return row.versionId;
  const card = cards.find(({ program }) => program.id === programId);
  return card?.versions.find(({ version }) => version.status === 'aktif')?.version.id ?? null;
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
