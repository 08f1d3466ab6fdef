/*
 * Decides whether a programme version is documented well enough to calculate with, and names what
 * is missing. A version is calculable only when it is active and the list of missing items is
 * empty, so an archived one is refused however complete it is.
 */
import type { VerificationState } from '../support-records.ts';

export interface SourcedVersion {
  status: 'aktif' | 'arsiv';
  lawRef: string | null;
  articleRef: string | null;
  decisionRef: string | null;
  communiqueRef: string | null;
  callNo: string | null;
  officialUrl: string | null;
  documentVersion: string | null;
  documentHash: string | null;
  checkedOn: string | null;
  verification: VerificationState;
}

/** What a programme version lacks before a calculation may use it. */
export function missingSourcesOf(version: Omit<SourcedVersion, 'status'>, withVerification = true): string[] {
  const { lawRef, articleRef, decisionRef, communiqueRef, callNo } = version;
  // Any one of the five legal references is enough, while the other items are each required. Empty
  // text counts as missing like null. With withVerification false the last item drops out, which
  // leaves only the gaps in the sources.
  const lacking: [boolean, string][] = [
    [
      !(lawRef || articleRef || decisionRef || communiqueRef || callNo),
      'dayanak (kanun, madde, karar, tebliğ ya da çağrı numarası)',
    ],
    [!version.officialUrl, 'resmî bağlantı'],
    [!version.documentVersion, 'belge sürümü'],
    [!version.documentHash, 'belge özeti (SHA-256)'],
    [!version.checkedOn, 'kontrol tarihi'],
    [
      withVerification && version.verification !== 'dogrulandi',
      'doğrulama (durum "Doğrulandı" olarak işaretlenmemiş)',
    ],
  ];
  return lacking.flatMap(([isMissing, name]) => (isMissing ? name : []));
}

export const versionCalculable = (version: SourcedVersion): boolean =>
  version.status === 'aktif' && !missingSourcesOf(version).length;
