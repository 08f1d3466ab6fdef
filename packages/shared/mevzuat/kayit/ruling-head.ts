// What a stored ruling says of itself, apart from its title, stands in the lines above its text.
import { isValidIsoDate } from '../../dates/iso-date.ts';

export interface OzelgeKunyesi {
  kanunNo: string | null;
  kanunAdi: string | null;
  ozelgeNo: string | null;
  tarih: string | null;
}

/** Begins the first line of a ruling whose law is known. */
export const ILGILI_KANUN = 'İlgili kanun: ';
const NUMBER = 'Özelge no: ';
const DATE = 'Tarih: ';

/** A line for each thing that is known; none when nothing is. */
export function ozelgeKunyesiniYaz({ kanunNo, kanunAdi, ozelgeNo, tarih }: OzelgeKunyesi): string | null {
  const lines = [
    kanunNo && `${ILGILI_KANUN}${kanunNo}${kanunAdi ? ` ${kanunAdi}` : ''}`,
    ozelgeNo && `${NUMBER}${ozelgeNo}`,
    tarih && `${DATE}${tarih}`,
  ].flatMap((line) => (line ? [line.replace(/\s+/g, ' ')] : []));
  return lines.join('\n') || null;
}

const LAW_LINE = /^(\d{1,6})(?:\s+(.+))?$/;

export function ozelgeKunyesiniOku(ustBilgi: string | null): OzelgeKunyesi {
  const lines = (ustBilgi ?? '').split('\n').map((line) => line.trim());
  const after = (label: string) =>
    lines
      .find((line) => line.startsWith(label))
      ?.slice(label.length)
      .trim() || null;
  const [, kanunNo = null, kanunAdi = null] = LAW_LINE.exec(after(ILGILI_KANUN) ?? '') ?? [];
  const tarih = after(DATE);
  return {
    kanunNo,
    kanunAdi,
    ozelgeNo: after(NUMBER),
    tarih: tarih && isValidIsoDate(tarih) ? tarih : null,
  };
}
