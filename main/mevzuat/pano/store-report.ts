// What users read of the legislation store as a whole.
import type { MevzuatDurumDto } from '#shared/contracts/mevzuat/depo.ts';
import { MEVZUAT_DENETIM_DURUM_ADLARI } from '#shared/mevzuat/tarama/denetim.ts';
import { MEVZUAT_REPORT_CODE, MEVZUAT_ROUTE, MEVZUAT_SEKMESI } from '#shared/mevzuat/yerler.ts';
import { buildExecutiveSummary } from '#shared/rapor/degerlendirme/build.ts';
import { adimOlustur, hedef, maddeOlustur } from '#shared/rapor/degerlendirme/items.ts';
import type { AttentionItem, ExecutiveSummary, GuidanceStep } from '#shared/rapor/degerlendirme/summary.ts';
import { formatDate, formatDateTR } from '#shared/text/dates.ts';
import { MEVZUAT_HUKUKI_NOT } from '#shared/text/disclaimers.ts';
import { formatInteger } from '#shared/text/display.ts';
import { sharedDataOf } from '../../db/shared-data.ts';
import type { ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { mevzuatDurumDto } from './status.ts';

/**
 * Two days in milliseconds. The test below is strict: a last success exactly 48 hours old still
 * counts as fresh.
 */
const STALE_MS = 48 * 60 * 60_000;

/** The kinds that change the law itself. */
const LAWS: readonly string[] = ['kanun', 'khk', 'cbk'];

/**
 * Gives the link object that findings and steps take, leading to the legislation store tab.
 * Callers can name their own reference and spread the result with other options; the watch report
 * uses it as well.
 */
export const depoHedefi = (referans = 'Mevzuat Deposu') => ({
  hedef: hedef(MEVZUAT_ROUTE, { parametreler: MEVZUAT_SEKMESI, referans }),
});

/**
 * The part of the status that the summary reads. A full status fits it, and a caller with just
 * these fields need not supply the sources or the counts by kind.
 */
export type DepoDurumu = Pick<MevzuatDurumDto, 'denetim' | 'sonGazete'> & {
  ozet: Pick<MevzuatDurumDto['ozet'], 'belgeSayisi' | 'maddeSayisi'>;
};

/**
 * Turns the store's state into findings and next steps. It asks three independent questions in
 * turn: is the store empty, how did the last check go, and does the latest issue carry laws. An
 * empty store that was never checked therefore gives two findings and two steps. It reads no
 * database and takes the time as an argument.
 */
export function mevzuatOzeti({ ozet, denetim, sonGazete }: DepoDurumu, now: Date): ExecutiveSummary {
  const { belgeSayisi, maddeSayisi } = ozet;
  const { sonDenetimZamani, sonDurum, sonIleti, kip, sonBasariliZamani } = denetim;
  // A closed network counts as a failure here: either way the check gave no result, and the user
  // gets the same advice.
  const failed = sonDurum === 'hata' || sonDurum === 'ag_kapali';
  const items: AttentionItem[] = [];
  const steps: GuidanceStep[] = [];
  if (!belgeSayisi) {
    items.push(
      maddeOlustur(
        'yuksek',
        'Mevzuat deposunda henüz hiç belge yok; mevzuat araması ve eşlemesi boş çalışır.',
        { ...depoHedefi('Depo özeti'), zorunlu: true },
      ),
    );
    steps.push(
      adimOlustur(
        'Eski panelinizin “cache” klasörünü “Eski panelden içe aktar” ile alın ya da “Belge indir” ile bir kanun indirin.',
        depoHedefi(),
      ),
    );
  }
  // At most one branch of this chain applies. Never checked comes first because there is no result
  // to judge. Failure comes before age, so a failed check with an old success is reported once, as
  // a failure. Age matters only in the morning mode, where checks are meant to run by themselves.
  if (!sonDenetimZamani) {
    items.push(
      maddeOlustur(
        'orta',
        'Bugünün Resmî Gazete sayısı henüz hiç denetlenmedi.',
        depoHedefi('Bugünün sayısını denetle'),
      ),
    );
    steps.push(
      adimOlustur(
        '“Şimdi denetle” düğmesiyle bugünün sayısını getirin; her sabah otomatik denetim için kipi “sabah” yapın.',
        depoHedefi(),
      ),
    );
  } else if (failed) {
    // An empty message is replaced as well as a null one, because || is used, so the sentence
    // doesn't stop after the colon.
    items.push(
      maddeOlustur('yuksek', `Son denetim sonuçlanmadı: ${sonIleti || 'neden kaydedilmedi.'}`, {
        ...depoHedefi('Son denetim'),
        zorunlu: true,
      }),
    );
    steps.push(
      adimOlustur('İnternet bağlantınızı kontrol edip “Şimdi denetle” ile yeniden deneyin.', depoHedefi()),
    );
  } else if (
    kip === 'sabah' &&
    sonBasariliZamani &&
    now.getTime() - new Date(sonBasariliZamani).getTime() > STALE_MS
  )
    items.push(
      maddeOlustur(
        'orta',
        'Otomatik denetim açık ama son başarılı denetim iki günden eski.',
        depoHedefi('Son denetim'),
      ),
    );
  // No issue gives 0. Only the headings that the status carries are counted, at most the first 30
  // of the issue, so the number can be lower than what a longer issue holds.
  const laws = sonGazete?.ogeler.filter(({ tur }) => LAWS.includes(tur)).length ?? 0;
  if (sonGazete && laws)
    items.push(
      maddeOlustur(
        'orta',
        `${formatDateTR(sonGazete.tarih)} sayısında ${laws} kanun / KHK / Cumhurbaşkanlığı kararnamesi başlığı var; metinleri Resmî Gazete’den okuyun.`,
        depoHedefi('Son sayının fihristi'),
      ),
    );
  // The sentence about the store hangs on the same count as the first finding, so the two agree:
  // with 0 documents both say that it is empty.
  return buildExecutiveSummary({
    kod: MEVZUAT_REPORT_CODE,
    konu: 'Mevzuat deposu',
    yargiEk: belgeSayisi
      ? `Depoda ${formatInteger(belgeSayisi)} belge ve ${formatInteger(maddeSayisi)} madde kayıtlı.`
      : 'Depo boş olduğu için arama sonuç vermez.',
    bulgular: items,
    yol: steps,
    dayanak: ['Yerel mevzuat deposu', 'Son Resmî Gazete denetimi'],
    kapsam: `Depo: ${formatInteger(belgeSayisi)} belge; son denetim: ${sonDenetimZamani ? formatDate(sonDenetimZamani) : 'yok'}.`,
    uyarilar: [MEVZUAT_HUKUKI_NOT],
  });
}

/** A report says how a source last answered, not whether the computer is connected just now. */
export const depoDurumu = (ctx: ReportBuildContext): MevzuatDurumDto =>
  mevzuatDurumDto(sharedDataOf(ctx.db), ctx.now, true);

/**
 * The record type demands a label for each state, so adding a state to the contract fails the type
 * check here until it has one.
 */
const KAYNAK_DURUMLARI: Readonly<Record<MevzuatDurumDto['kaynaklar'][number]['durum'], string>> = {
  hazir: 'Okundu',
  hata: 'Okunamadı',
  denenmedi: 'Henüz denenmedi',
  ag_kapali: 'Dış bağlantı kapalı',
};

export const depoRaporu: ReportDefinition = {
  code: MEVZUAT_REPORT_CODE,
  moduleId: 'uyum',
  title: 'Mevzuat Deposu',
  description: 'Yerel mevzuat deposunun kapsamı, kaynakların son durumu ve son Resmî Gazete sayısı.',
  permission: 'read',
  // Reads the store when the report is built. Missing times are handed on as null, and the section
  // for the latest issue is left out when there is none.
  build(_params, ctx) {
    const { ozet, denetim, kaynaklar, sonGazete } = depoDurumu(ctx);
    return {
      code: MEVZUAT_REPORT_CODE,
      title: 'Mevzuat Deposu',
      scope: [{ label: 'Kaynak', value: 'Yerel mevzuat deposu' }],
      sections: [
        {
          type: 'keyValue',
          heading: 'Depo özeti',
          items: [
            { label: 'Belge', value: ozet.belgeSayisi, type: 'tamsayi' },
            { label: 'Sürüm', value: ozet.surumSayisi, type: 'tamsayi' },
            { label: 'Madde', value: ozet.maddeSayisi, type: 'tamsayi' },
            { label: 'Depoya son erişim', value: ozet.sonErisim, type: 'tarihsaat' },
            { label: 'Son denetim', value: denetim.sonDenetimZamani, type: 'tarihsaat' },
            {
              label: 'Son denetimin sonucu',
              value:
                denetim.sonDurum &&
                `${MEVZUAT_DENETIM_DURUM_ADLARI[denetim.sonDurum]}: ${denetim.sonIleti ?? ''}`,
            },
          ],
        },
        {
          type: 'table',
          heading: 'Belge türleri',
          columns: [
            { key: 'turAdi', label: 'Tür', weight: 4 },
            { key: 'adet', label: 'Belge', type: 'tamsayi' },
          ],
          rows: ozet.turBazinda,
        },
        {
          type: 'table',
          heading: 'Kaynaklar',
          columns: [
            { key: 'ad', label: 'Kaynak', weight: 2 },
            { key: 'durum', label: 'Son deneme' },
            { key: 'zaman', label: 'Zamanı', type: 'tarihsaat' },
            { key: 'ileti', label: 'Açıklama', weight: 3 },
          ],
          rows: kaynaklar.map(({ ad, durum, sonDeneme, ileti }) => ({
            ad,
            durum: KAYNAK_DURUMLARI[durum],
            zaman: sonDeneme,
            ileti,
          })),
        },
        ...(sonGazete
          ? [
              {
                type: 'table' as const,
                heading: `${formatDateTR(sonGazete.tarih)} tarihli ve ${sonGazete.sayi} sayılı Resmî Gazete’nin ilk başlıkları`,
                sheetName: 'Son sayı',
                columns: [
                  { key: 'turAdi', label: 'Tür' },
                  { key: 'baslik', label: 'Başlık', weight: 5 },
                ],
                rows: sonGazete.ogeler.map(({ turAdi, baslik }) => ({ turAdi, baslik })),
              },
            ]
          : []),
      ],
      disclaimer: MEVZUAT_HUKUKI_NOT,
    };
  },
};
