import { addDays, isWeekend, parseIsoDate } from '../../dates/iso-date.ts';
import { addMonthsClamped } from '../../dates/months.ts';
import { formatDateTR } from '../../text/dates.ts';

/** The same day of a later month, or that month's last; none when the date or the count can't be used. */
export const ayEkle = (tarih: string, ay: number): string | null =>
  parseIsoDate(tarih) === null || !Number.isInteger(ay) ? null : addMonthsClamped(tarih.trim(), ay);

export const gunEkle = (tarih: string, gun: number): string | null =>
  parseIsoDate(tarih) === null || !Number.isInteger(gun) ? null : addDays(tarih.trim(), gun);

/** 1 January is a holiday, so a year's first business day is one of these. */
const ILK_IS_GUNLERI = ['01-02', '01-03', '01-04'];

/** Ek-C is valued by what was announced on the first business day of the form's year. */
export function kurTarihiSorunlari(kurTarihi: string, formTarihi: string): string[] {
  if (parseIsoDate(kurTarihi) === null)
    return ['Kur tarihi okunamadı; GG.AA.YYYY biçiminde geçerli bir tarih yazın.'];
  if (parseIsoDate(formTarihi) === null) return [];
  const [kur, form] = [formatDateTR(kurTarihi), formatDateTR(formTarihi)];
  const formYili = formTarihi.slice(0, 4);
  if (kurTarihi.slice(0, 4) !== formYili)
    return [
      `Kur tarihi (${kur}) form düzenleme tarihinin yılında (${formYili}) değil. Ek-C’ye göre içinde bulunulan yılın ilk iş günü ilan edilen kur ve fiyat kullanılır.`,
    ];
  const sorunlar: string[] = [];
  if (kurTarihi > formTarihi)
    sorunlar.push(`Kur tarihi (${kur}) form düzenleme tarihinden (${form}) sonra olamaz.`);
  if (isWeekend(kurTarihi))
    sorunlar.push(`Kur tarihi (${kur}) hafta sonuna denk geliyor; yılın ilk iş günü olamaz.`);
  else if (!ILK_IS_GUNLERI.includes(kurTarihi.slice(5)))
    sorunlar.push(
      `Kur tarihi (${kur}) yılın ilk iş günü olamaz; 1 Ocak resmî tatildir ve ilk iş günü ocak ayının ikinci ile dördüncü günü arasındadır.`,
    );
  return sorunlar;
}
