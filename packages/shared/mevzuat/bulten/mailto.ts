import {
  EPOSTA_ADRES_SINIRI,
  encodeAddress,
  encodeBody,
  encodeText,
  fitBody,
} from '../../rapor/sharing/mail-address.ts';
import { BULTEN, type BultenVerisi, bultenEpostaMetni } from './eposta.ts';

export interface BultenIletisi {
  gizliAlicilar: readonly string[];
  konu: string;
  govde: string;
}

const adres = ({ gizliAlicilar, konu, govde }: BultenIletisi): string =>
  `mailto:?${[
    ...(gizliAlicilar.length ? [`bcc=${gizliAlicilar.map(encodeAddress).join(',')}`] : []),
    `subject=${encodeText(konu)}`,
    ...(govde ? [`body=${encodeBody(govde)}`] : []),
  ].join('&')}`;

/** Opens a draft whose recipients don't see each other. */
export function bultenMailto(ileti: BultenIletisi): string {
  const addressWith = (govde: string) => adres({ ...ileti, govde });
  return addressWith(fitBody(ileti.govde, addressWith, EPOSTA_ADRES_SINIRI));
}

/**
 * The letter as an address, with as many issues as leave room for its end, which asks to attach the file. None when the
 * recipients alone are too many: the system would cut some of them off without a word.
 */
export function bultenTaslakAdresi(bulten: BultenVerisi, gizliAlicilar: readonly string[]): string | null {
  for (let issues = BULTEN.value.govdeGazeteSiniri; issues >= 0; issues--) {
    const whole = adres({ gizliAlicilar, ...bultenEpostaMetni(bulten, issues) });
    if (whole.length <= EPOSTA_ADRES_SINIRI) return whole;
  }
  const cut = bultenMailto({ gizliAlicilar, ...bultenEpostaMetni(bulten, 0) });
  return cut.length <= EPOSTA_ADRES_SINIRI ? cut : null;
}
