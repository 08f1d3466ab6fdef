// The one word and the one line that tell where a legal value comes from.
import { formatDateTR } from '../text/dates.ts';
import type { LegalParameterStatus, ParameterSourceKind, ParameterVerification } from './record-values.ts';
import type { ParameterRef, ParameterStateKind, ParameterStatus } from './versions.ts';

/**
 * Maps the stored lower-case status to the upper-case one that references carry. The Record type
 * makes the compiler ask for an entry here when a status is added.
 */
export const STATUS_OF_ROW: Readonly<Record<LegalParameterStatus, ParameterStatus>> = {
  onayli: 'ONAYLI',
  dogrulanmali: 'DOGRULANMALI',
  pasif: 'PASIF',
};

export interface StoredState {
  status: LegalParameterStatus;
  sourceKind: ParameterSourceKind;
  verification: ParameterVerification;
}

/** An edit stays an edit after its approval; a built-in or packaged version that a person approved is "onayli". */
export function parameterStateKind({ status, sourceKind, verification }: StoredState): ParameterStateKind {
  // A doubtful or inactive row says so whatever its source. Past this line the status is approved.
  if (status !== 'onayli') return status;
  // Must come before the next line, where an edit with an approved verification would turn into
  // "onayli".
  if (sourceKind === 'duzenlenmis') return sourceKind;
  // A value the user entered needs no separate approval. A built-in or packaged one shows its
  // source until its verification is "onayli".
  return verification === 'onayli' || sourceKind === 'kullanici' ? 'onayli' : sourceKind;
}

/**
 * Turns "yerlesik-2026.12" into "2026.12", leaves "2027.1" as it is and gives an empty text for a
 * missing version.
 */
export const shortPackageVersion = (version: string | undefined): string =>
  version?.replace(/^yerlesik-/, '') ?? '';

/**
 * Empty, null and undefined parts drop out together with their separator, so callers can pass
 * parts that may be absent.
 */
const joined = (separator: string, ...parts: (string | null | undefined)[]) =>
  parts.filter(Boolean).join(separator);

export function parameterRefStateText({ state, status, validFrom, packageVersion }: ParameterRef): string {
  // Stays falsy without a start date, and the texts below then end after the word.
  const start = validFrom && formatDateTR(validFrom);
  const inForce = (word: string) => joined(' · yürürlük ', word, start);
  if (state === 'yerlesik') return inForce('yerleşik');
  if (state === 'paket') return inForce(joined(' ', 'paket', shortPackageVersion(packageVersion)));
  if (state === 'duzenlenmis') return inForce('kullanıcı düzenlemesi');
  if (state === 'onayli') return inForce('onaylı');
  // The state decides first; the status is consulted for a reference that has none of the states
  // above.
  if (state === 'dogrulanmali' || status === 'DOGRULANMALI') return joined(' · ', 'doğrulanmalı', start);
  return status === 'ONAYLI' ? inForce('onaylı') : status.toLowerCase();
}

/** One line for all the references of a result. */
export function describeParameterUse(refs: readonly ParameterRef[]): string {
  const used = refs.filter(({ status, value }) => status !== 'YOK' && value !== null);
  if (!used.length) return 'Parametre kullanılmadı';
  // The set makes the count one of parameters, not of references.
  const doubted = [
    ...new Set(used.filter(({ status }) => status === 'DOGRULANMALI').map(({ code }) => code)),
  ];
  const verified = used.filter(({ status }) => status !== 'DOGRULANMALI');
  const ofState = (kind: ParameterStateKind) => verified.filter(({ state }) => state === kind);
  const delivered = (kind: ParameterStateKind, word: string) => {
    // References of this kind without a version still leave one empty entry in the set, so the
    // word is printed on its own.
    const versions = new Set(ofState(kind).map(({ packageVersion }) => shortPackageVersion(packageVersion)));
    return versions.size ? joined(' ', word, joined(', ', ...versions)) : null;
  };
  // A state outranks the status, so an edit with status ONAYLI does not count as approved here.
  const approved = verified.some(({ state, status }) => (state ? state === 'onayli' : status === 'ONAYLI'));
  return joined(
    ' · ',
    doubted.length ? `Doğrulanmalı (${doubted.length} parametre: ${doubted.join(', ')})` : null,
    delivered('yerlesik', 'Yerleşik'),
    delivered('paket', 'Paket'),
    ...ofState('duzenlenmis').map(({ code, validFrom }) =>
      joined(', ', `Kullanıcı düzenlemesi: ${code}`, validFrom && formatDateTR(validFrom)),
    ),
    approved ? 'Onaylı parametrelerle' : null,
  );
}
