/*
 * Produces the printed report of one research and the short assessment that goes with it. Both
 * take the research id from the same parameter, load the record and reuse the functions of
 * detail.ts, so versions and missing documents are judged against the store at the time of the
 * report. Without an id, each gives a fixed answer that asks the user to choose a research. The
 * report lists everything, while the assessment turns counts into findings and next steps.
 */
import type { ArastirmaDetayi, SatirNotu } from '#shared/contracts/mevzuat/arastirma.ts';
import { mevzuatTurAdi } from '#shared/mevzuat/kayit/kinds.ts';
import { MEVZUAT_ARASTIRMA_REPORT_CODE, MEVZUAT_ARASTIRMA_ROUTE } from '#shared/mevzuat/yerler.ts';
import { buildExecutiveSummary } from '#shared/rapor/degerlendirme/build.ts';
import { adimOlustur, hedef, maddeOlustur } from '#shared/rapor/degerlendirme/items.ts';
import type { AttentionItem, GuidanceStep } from '#shared/rapor/degerlendirme/summary.ts';
import type { ReportDocument, ReportSection } from '#shared/rapor/document.ts';
import { type ReportParams, textParam } from '#shared/rapor/params.ts';
import { formatDate, formatDateTime } from '#shared/text/dates.ts';
import { MEVZUAT_HUKUKI_NOT } from '#shared/text/disclaimers.ts';
import { sharedDataOf } from '../../db/shared-data.ts';
import type { SummaryProvider } from '../../rapor/assessment/providers.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { arastirmaEksikleri, arastirmaKaynaklari } from './detail.ts';
import { arastirmayiAl, okuTurler } from './stored.ts';

/** The report's parameter that names a research. */
const ARASTIRMA = 'arastirma';
const TITLE = 'Mevzuat Araştırması';

/**
 * Needs no data, so the report can be opened before any research exists.
 */
const seciliArastirmaYokBelgesi: ReportDocument = {
  code: MEVZUAT_ARASTIRMA_REPORT_CODE,
  title: TITLE,
  scope: [],
  sections: [
    {
      type: 'paragraph',
      text: 'Henüz bir araştırma seçilmedi. Mevzuat Araştırması ekranından bir konu yazın ve sonucu seçin.',
    },
  ],
  orientation: 'dikey',
};

/** "Görev: sor", or the state alone. */
export const notMetni = (note: SatirNotu | null): string | null =>
  note && [note.durum === 'yok' ? '' : note.durumAdi, note.metin].filter(Boolean).join(': ');

type Kaynak = ArastirmaDetayi['kaynaklar'][number];

/**
 * Gives one numbered section for a source. A ruling is headed by its name alone; other documents
 * also show the label of the article.
 */
function kaynakBolumu(source: Kaynak): ReportSection {
  const { sira, belgeAdi, maddeEtiketi, baslik, alinti, basKesik, sonKesik, kunye } = source;
  // The pieces are joined without a separator, so any space between them has to be in the pieces
  // themselves.
  const quote = alinti.map(({ metin }) => metin).join('');
  // A null value means the line has nothing to say, and the filter at the end removes it: a title
  // equal to the document's name, a text not marked as repealed, no note, or an unchanged version.
  // With stored version 2 and current version 3 the version line begins "2; depodaki güncel sürüm
  // 3".
  return {
    type: 'keyValue',
    heading:
      source.belgeTuru === 'ozelge' ? `${sira}. ${belgeAdi}` : `${sira}. ${belgeAdi} · ${maddeEtiketi}`,
    items: [
      { label: 'Belge no', value: source.numara },
      { label: 'Başlık', value: baslik === belgeAdi ? null : baslik },
      { label: 'Alıntı', value: `${basKesik ? '… ' : ''}${quote}${sonKesik ? ' …' : ''}` },
      { label: 'Yürürlük', value: source.yururluk === 'mulga' ? 'Mülga' : null },
      { label: 'Not', value: notMetni(source.not) },
      {
        label: 'Sürüm',
        value: source.surumDegisti
          ? `${kunye.surumNo}; depodaki güncel sürüm ${source.guncelSurumNo}, alıntıyı yeniden okuyun`
          : null,
      },
    ].filter(({ value }) => value !== null),
  };
}

/** What identifies the texts stands apart: it answers no question about them. */
const kunyeler = (sources: readonly Kaynak[]): ReportSection => ({
  type: 'table',
  heading: 'Künyeler',
  columns: [
    { key: 'sira', label: 'Kaynak' },
    { key: 'surum', label: 'Sürüm' },
    { key: 'erisim', label: 'Erişim', type: 'tarihsaat', weight: 2 },
    { key: 'adres', label: 'Resmî adres', weight: 4 },
    { key: 'sha256', label: 'Metin özeti (SHA-256)', weight: 5 },
  ],
  rows: sources.map(({ sira, kunye: { surumNo, erisimTarihi, resmiUrl, sha256 } }) => ({
    sira: `${sira}.`,
    surum: surumNo,
    erisim: erisimTarihi,
    adres: resmiUrl,
    sha256,
  })),
  landscape: true,
});

function build(params: ReportParams, ctx: Parameters<ReportDefinition['build']>[1]): ReportDocument {
  const id = textParam(params, ARASTIRMA);
  // Leaves before any read, so arastirmayiAl is not asked for an empty id.
  if (!id) return seciliArastirmaYokBelgesi;
  const db = sharedDataOf(ctx.db);
  const research = arastirmayiAl(db, id);
  const sources = arastirmaKaynaklari(db, research);
  // The full list, including documents that have reached the store since; the table marks those
  // "Depoda". The assessment below leaves them out.
  const missing = arastirmaEksikleri(db, research);
  const { konu, baslangic, bitis, ozetMetin } = research;
  // An empty list of types gives an empty string, which the scope shows as "Bütün türler".
  const turler = okuTurler(research).map(mevzuatTurAdi).join(', ');
  // Optional parts are spread from an array that is empty when they have no content, so no bare
  // heading is printed. The date range appears as soon as one of its ends is set. The short
  // summary needs both the state 'uretildi' and a text.
  return {
    code: MEVZUAT_ARASTIRMA_REPORT_CODE,
    title: TITLE,
    subtitle: konu,
    scope: [
      { label: 'Araştırma', value: formatDateTime(research.createdAt) },
      { label: 'Aranan türler', value: turler || 'Bütün türler' },
      ...(baslangic || bitis
        ? [{ label: 'Belge tarihi', value: `${formatDate(baslangic)} – ${formatDate(bitis)}` }]
        : []),
    ],
    sections: [
      {
        type: 'keyValue',
        heading: 'Arama',
        items: [
          { label: 'Yöntem', value: research.sorguAciklamasi },
          { label: 'Eşleşen madde', value: research.toplamEslesme, type: 'tamsayi' },
          { label: 'Saklanan kaynak', value: sources.length, type: 'tamsayi' },
          { label: 'Depodaki belge', value: research.depoBelgeSayisi, type: 'tamsayi' },
          { label: 'Deponun son erişimi', value: research.depoSonErisim, type: 'tarihsaat' },
          { label: 'Program sürümü', value: research.programSurumu },
        ],
      },
      ...(research.ozetDurumu === 'uretildi' && ozetMetin
        ? [{ type: 'paragraph', heading: 'Kısa özet', text: ozetMetin } as const]
        : []),
      ...sources.map(kaynakBolumu),
      ...(sources.length ? [kunyeler(sources)] : []),
      ...(missing.length
        ? [
            {
              type: 'table',
              heading: 'Depoda olmayan belgeler',
              columns: [
                { key: 'belge', label: 'Belge', weight: 2 },
                { key: 'neden', label: 'Neden', weight: 4 },
                { key: 'durum', label: 'Bugün' },
              ],
              rows: missing.map(({ no, turAdi, neden, depodaSimdi }) => ({
                belge: `${no} sayılı ${turAdi}`,
                neden,
                durum: depodaSimdi ? 'Depoda' : 'Yok',
              })),
            } as const,
          ]
        : []),
    ],
    disclaimer: MEVZUAT_HUKUKI_NOT,
  };
}

/**
 * Tied to arastirmaOzeti by the shared code and the shared parameter key; changing either on one
 * side only would separate the report from its summary.
 */
export const arastirmaRaporu: ReportDefinition = {
  code: MEVZUAT_ARASTIRMA_REPORT_CODE,
  moduleId: 'uyum',
  title: TITLE,
  description:
    'Bir mevzuat araştırmasının bütün kaynakları: alıntılar, notlar, resmî adresler ve eksik belgeler.',
  permission: 'read',
  params: [
    {
      key: ARASTIRMA,
      label: 'Araştırma kaydı',
      type: 'metin',
      hint: 'Mevzuat Araştırması ekranındaki rapor düğmesi doldurur.',
    },
  ],
  build,
};

/** Whether the research still stands, and what it lacks. */
export const arastirmaOzeti: SummaryProvider = ({ params, ctx }) => {
  const id = textParam(params, ARASTIRMA);
  // Shared by both answers below, so the legal notice is there with or without a chosen research.
  const common = {
    kod: MEVZUAT_ARASTIRMA_REPORT_CODE,
    konu: 'Mevzuat araştırması',
    dayanak: ['Yerel mevzuat deposu'],
    uyarilar: [MEVZUAT_HUKUKI_NOT],
  };
  // With no research there are no findings, only the reason and a single step that leads to the
  // screen.
  if (!id) {
    const target = { hedef: hedef(MEVZUAT_ARASTIRMA_ROUTE) };
    return buildExecutiveSummary({
      ...common,
      eksikNeden: 'henüz bir araştırma seçilmedi.',
      bulgular: [],
      yol: [adimOlustur('Bir konu yazıp “Araştır” deyin ya da listeden bir araştırma açın.', target)],
      kapsam: 'Araştırma seçilmedi.',
    });
  }
  const db = sharedDataOf(ctx.db);
  const research = arastirmayiAl(db, id);
  const sources = arastirmaKaynaklari(db, research);
  // Counts only what is absent today. If a research recorded 5 missing documents and 1 has arrived
  // since, 4 remain.
  const missing = arastirmaEksikleri(db, research).filter(({ depodaSimdi }) => !depodaSimdi);
  // Splits the absent documents in two: those named in the topic, and the rest, which the sources
  // cite. Of 4 absent with 3 in the topic, 3 go into the high finding and 1 into the medium one.
  const inTopic = missing.filter(({ konudaAnildi }) => konudaAnildi).length;
  // Counts sources, not documents: two quotations from one changed document make 2.
  const changed = sources.filter(({ surumDegisti }) => surumDegisti).length;
  const tasks = sources.filter((source) => source.not?.durum === 'gorev').length;
  // Carries the research id as a route parameter, so a finding or step leads back to this
  // research; `referans` names the part it concerns.
  const target = (referans: string) => ({
    hedef: hedef(MEVZUAT_ARASTIRMA_ROUTE, { parametreler: { arastirma: id }, referans }),
  });
  // An entry whose condition does not hold is false and is filtered out before the summary is
  // built. The tests compare with 0 because a bare count of 0 would be left in the list as a
  // number, which that filter does not remove. Only documents named in the topic are marked
  // `zorunlu`, as the research is incomplete without them.
  const items: (AttentionItem | false)[] = [
    !sources.length && maddeOlustur('yuksek', 'Depoda bu konuyla eşleşen madde yok.', target('Kaynaklar')),
    inTopic > 0 &&
      maddeOlustur('yuksek', `Konuda anılan ${inTopic} belge depoda yok; araştırma bunlar olmadan eksik.`, {
        ...target('Depoda olmayan belgeler'),
        zorunlu: true,
      }),
    changed > 0 &&
      maddeOlustur(
        'yuksek',
        `${changed} kaynağın belgesi araştırmadan sonra değişti; alıntılar eski metindendir.`,
        target('Kaynaklar'),
      ),
    missing.length > inTopic &&
      maddeOlustur(
        'orta',
        `Kaynakların atıf yaptığı ${missing.length - inTopic} belge depoda yok.`,
        target('Depoda olmayan belgeler'),
      ),
    tasks > 0 && maddeOlustur('orta', `${tasks} kaynak “görev” olarak işaretli.`, target('Kaynaklar')),
  ];
  // Steps follow the same counts but are independent of each other. A research with sources gets
  // the reading step even when there are no findings; one with neither sources nor absent
  // documents gets no step.
  const steps: (GuidanceStep | false)[] = [
    missing.length > 0 &&
      adimOlustur('Eksik belgeleri depoya indirip araştırmayı yineleyin.', target('Depoda olmayan belgeler')),
    changed > 0 && adimOlustur('Değişen belgeler için araştırmayı yineleyin.', target('Kaynaklar')),
    sources.length > 0 &&
      adimOlustur('Kaynakları okuyup not alın; notlar rapora işlenir.', target('Kaynaklar')),
  ];
  // The comparison with false also narrows the element type, so the builder receives plain items
  // and steps.
  return buildExecutiveSummary({
    ...common,
    yargiEk: `“${research.konu}” için ${sources.length} kaynak saklandı.`,
    bulgular: items.filter((item) => item !== false),
    yol: steps.filter((step) => step !== false),
    kapsam: research.sorguAciklamasi,
  });
};
