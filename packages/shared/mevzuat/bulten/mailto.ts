import {
  EPOSTA_ADRES_SINIRI,
  encodeAddress,
  encodeBody,
  encodeText,
  fitBody,
} from '../../rapor/sharing/mail-address.ts';

export interface BultenIletisi {
  gizliAlicilar: readonly string[];
  konu: string;
  govde: string;
}

/** Opens a draft whose recipients don't see each other. */
export function bultenMailto({ gizliAlicilar, konu, govde }: BultenIletisi): string {
  const addressWith = (body: string) =>
    `mailto:?${[
      ...(gizliAlicilar.length ? [`bcc=${gizliAlicilar.map(encodeAddress).join(',')}`] : []),
      `subject=${encodeText(konu)}`,
      ...(body ? [`body=${encodeBody(body)}`] : []),
    ].join('&')}`;
  return addressWith(fitBody(govde, addressWith, EPOSTA_ADRES_SINIRI));
}
