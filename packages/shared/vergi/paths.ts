/*
 * Builds a tool's path from the calculators' root and its own `yol`.
 */
import { VERGI_ARAC_TANIMLARI, type VergiAraci } from './tools.ts';

export const VERGI_MERKEZI = '/uyum/hesap';
export const KAYITLI_HESAPLAR = '/uyum/kayitli-vergi-hesaplari';

export const toolPath = (arac: VergiAraci): string => `${VERGI_MERKEZI}/${VERGI_ARAC_TANIMLARI[arac].yol}`;
