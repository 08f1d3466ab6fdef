/*
 * Makes one finding when the evaluation says that a certification report is compulsory for a tax
 * type and year, and an empty list otherwise. The deadline, the legal basis and the count of items
 * all come from the same evaluation.
 */
import type { Teblig49Sonuc } from '#shared/contracts/uyum/teblig49-records.ts';
import { payDayOf } from '#shared/dates/due-day.ts';
import { formatDate } from '#shared/text/dates.ts';
import { type FindingItem, kaynakliSayi, satirlar } from './item.ts';

const ONEM_TASDIK_ZORUNLU = 'yuksek';
const TABLE = 'tasdik_evaluations';

/**
 * A null sonuc counts as not compulsory. The key holds tax type and year, so another year of the
 * same tax is a matter of its own.
 */
export const tasdikBulgulari = ({ sonuc, vergiTuru, turAd, yil, sureler }: Teblig49Sonuc): FindingItem[] =>
  sonuc?.tasdikZorunlu
    ? [
        {
          anahtar: `tasdik:${vergiTuru}:${yil}`,
          severity: ONEM_TASDIK_ZORUNLU,
          title: `${turAd} ${yil}: YMM tasdik raporu zorunlu`,
          description: satirlar(
            `49 No'lu Tebliğ kapsamında ${turAd} için tasdik raporu düzenlenmesi gerekiyor.`,
            `Rapor için uygulanan son gün: ${formatDate(payDayOf(sureler.uygulananSonGun))}.`,
          ),
          action: 'Yeminli mali müşavirle sözleşme yapın ve tasdik raporunu son güne kadar hazırlatın.',
          basis: sureler.dayanaklar.tasdik,
          figures: [
            kaynakliSayi('Tasdike tabi kalem sayısı', sonuc.zorunluSayisi, 'adet', {
              table: TABLE,
              id: vergiTuru,
              label: `49 No'lu Tebliğ · ${turAd}`,
            }),
          ],
          sourceRef: TABLE,
        },
      ]
    : [];
