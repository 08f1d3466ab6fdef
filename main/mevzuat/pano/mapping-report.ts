/*
 * Turns the stored mappings and impacts into two separate results. One is a summary of what still
 * waits for the user, with findings and the steps to take; the other is a report document with
 * both tables in full. Each queries the database for itself, so neither has to be built before the
 * other. They share the report code, the legal notice and the listing limit, and the report
 * definition at the end builds only the document.
 */
import {
  DEGER_NOTU,
  ESLEME_DURUM_ADLARI,
  ESLEME_HEDEF_TUR_ADLARI,
  ETKI_ACIK_DURUMLAR,
  ETKI_DURUM_ADLARI,
} from '#shared/mevzuat/esleme/adlar.ts';
import { belgeYeri } from '#shared/mevzuat/esleme/metinler.ts';
import { MEVZUAT_ESLEME_REPORT_CODE, MEVZUAT_ESLEME_ROUTE } from '#shared/mevzuat/yerler.ts';
import { buildExecutiveSummary } from '#shared/rapor/degerlendirme/build.ts';
import { adimOlustur, hedef, listeMetni, maddeOlustur } from '#shared/rapor/degerlendirme/items.ts';
import type { AttentionItem, ExecutiveSummary, GuidanceStep } from '#shared/rapor/degerlendirme/summary.ts';
import type { ReportDocument } from '#shared/rapor/document.ts';
import { MEVZUAT_HUKUKI_NOT } from '#shared/text/disclaimers.ts';
import type { Db } from '../../db/connection.ts';
import { sharedDataOf } from '../../db/shared-data.ts';
import { listMevzuatEtkileri, mevzuatEtkiSayilari } from '../../db/stores/mevzuat/impacts.ts';
import { listMevzuatEslemeleri } from '../../db/stores/mevzuat/mappings.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { etkiYeri } from '../esleme/views.ts';
import { bugunCumlesi, bugunOzeti } from './today.ts';

const NAMED = 3;
/**
 * Passed wherever impacts are listed. The lengths of those lists are printed as totals, so a
 * listing cut short would understate them.
 */
const ALL = -1;

/** What changes of the law still ask of the program's values and screens. */
export function eslemeOzeti(db: Db, now: Date): ExecutiveSummary {
  const open = listMevzuatEtkileri(db, ETKI_ACIK_DURUMLAR, ALL);
  // Taken out of the open impacts and not queried again, so the difference between the two lengths
  // used further down can't be negative.
  const unseen = open.filter(({ durum }) => durum === 'yeni');
  const mappings = listMevzuatEslemeleri(db);
  const inState = (wanted: string) => mappings.filter(({ durum }) => durum === wanted).length;
  const suggestions = inState('oneri');
  // Each finding and step links to the mapping screen with the word for its part, 'Etkiler' or
  // 'Eşlemeler'. The tables of the document carry the same words as headings.
  const target = (referans: string) => ({ hedef: hedef(MEVZUAT_ESLEME_ROUTE, { referans }) });
  const items: AttentionItem[] = [];
  const steps: GuidanceStep[] = [];
  if (unseen.length) {
    // Several impacts can hit one target, which is then named once while the sentence still counts
    // impacts: three impacts on two targets give "3 mevzuat etkisi" and two names.
    const names = [...new Set(unseen.map(({ hedefAd }) => hedefAd))];
    // The one finding here that is marked 'yuksek' and zorunlu; the others are 'orta' and can
    // wait.
    items.push(
      maddeOlustur(
        'yuksek',
        `${unseen.length} mevzuat etkisi henüz incelenmedi: ${listeMetni(names, NAMED)}.`,
        { ...target('Etkiler'), zorunlu: true },
      ),
    );
    steps.push(
      adimOlustur(
        'Değişen maddeyi resmî kaynağından okuyup etkinin durumunu işaretleyin.',
        target('Etkiler'),
      ),
    );
  }
  // Open impacts that are no longer 'yeni': with 5 open and 2 new, the sentence says 3. This adds
  // a finding but no step, unlike the other two cases.
  if (open.length > unseen.length)
    items.push(
      maddeOlustur(
        'orta',
        `${open.length - unseen.length} etki incelendi ama sonucu işaretlenmedi.`,
        target('Etkiler'),
      ),
    );
  if (suggestions) {
    items.push(
      maddeOlustur('orta', `${suggestions} eşleme önerisi onayınızı bekliyor.`, target('Eşlemeler')),
    );
    steps.push(adimOlustur('Eşleme önerilerini onaylayın ya da reddedin.', target('Eşlemeler')));
  }
  // Here bos depends on valid mappings and the impact total alone, so waiting suggestions don't
  // change it. The totals in kapsam cover impacts in every state, not just the open ones that the
  // findings are drawn from.
  return buildExecutiveSummary({
    kod: MEVZUAT_ESLEME_REPORT_CODE,
    konu: 'Mevzuat eşlemesi',
    yargiEk: bugunCumlesi(bugunOzeti(db, now)),
    bos: !inState('gecerli') && !mevzuatEtkiSayilari(db).toplam,
    bulgular: items,
    yol: steps,
    dayanak: ['Yerel eşleme tablosu', 'Gazete Analizi kartları', 'Depodaki sürüm değişiklikleri'],
    kapsam: `${inState('gecerli')} geçerli eşleme, ${mevzuatEtkiSayilari(db).toplam} etki kaydı.`,
    uyarilar: [MEVZUAT_HUKUKI_NOT],
  });
}

function eslemeBelgesi(db: Db): ReportDocument {
  // No state is given, so impacts that are already settled are listed too, unlike in eslemeOzeti.
  // The summary section counts the open ones out of this same list.
  const impacts = listMevzuatEtkileri(db, undefined, ALL);
  const mappings = listMevzuatEslemeleri(db);
  // Without "as const" the type would widen to string and no longer name one particular kind of
  // value.
  const count = (label: string, value: number) => ({ label, value, type: 'tamsayi' as const });
  // The keys of each row must match the column keys of its table, so a column that is added or
  // renamed has to change in both places. States and target kinds are stored as codes and go
  // through the name tables, which makes a new code need a name there as well.
  return {
    code: MEVZUAT_ESLEME_REPORT_CODE,
    title: 'Mevzuat Eşleme ve Etki',
    scope: [{ label: 'Kaynak', value: 'Yerel eşleme ve etki kayıtları' }],
    sections: [
      {
        type: 'keyValue',
        heading: 'Özet',
        items: [
          count('Etki kaydı', impacts.length),
          count(
            'Sonucu beklenen etki',
            impacts.filter(({ durum }) => ETKI_ACIK_DURUMLAR.includes(durum)).length,
          ),
          count('Eşleme', mappings.length),
        ],
      },
      {
        type: 'table',
        heading: 'Etkiler',
        sheetName: 'Etkiler',
        columns: [
          { key: 'yer', label: 'Değişen madde', weight: 3 },
          { key: 'hedef', label: 'Etkilenen', weight: 3 },
          { key: 'ozet', label: 'Açıklama', weight: 5 },
          { key: 'yururluk', label: 'Yürürlük', weight: 1.3, type: 'tarih' },
          { key: 'durum', label: 'Durum', weight: 1.5 },
          { key: 'not', label: 'Not', weight: 2 },
        ],
        rows: impacts.map((row) => ({
          yer: etkiYeri(row),
          hedef: `${row.hedefAd} (${ESLEME_HEDEF_TUR_ADLARI[row.hedefTur]})`,
          ozet: row.ozet,
          yururluk: row.yururlukTarihi,
          durum: ETKI_DURUM_ADLARI[row.durum],
          not: row.kullaniciNotu,
        })),
      },
      {
        type: 'table',
        heading: 'Eşlemeler',
        sheetName: 'Eşlemeler',
        columns: [
          { key: 'yer', label: 'Madde', weight: 3 },
          { key: 'hedef', label: 'Dayanan', weight: 3 },
          { key: 'dayanak', label: 'Gerekçe', weight: 4 },
          { key: 'durum', label: 'Durum', weight: 1.2 },
        ],
        rows: mappings.map((row) => ({
          yer: belgeYeri(row.belgeTur, row.belgeNo, row.maddeEtiketi),
          hedef: `${row.hedefAd} (${ESLEME_HEDEF_TUR_ADLARI[row.hedefTur]})`,
          dayanak: row.dayanak,
          durum: ESLEME_DURUM_ADLARI[row.durum],
        })),
      },
    ],
    footnotes: [DEGER_NOTU],
    disclaimer: MEVZUAT_HUKUKI_NOT,
  };
}

export const eslemeRaporu: ReportDefinition = {
  code: MEVZUAT_ESLEME_REPORT_CODE,
  moduleId: 'uyum',
  title: 'Mevzuat Eşleme ve Etki',
  description: 'Mevzuat değişikliklerinin programdaki etkileri ve maddelerin eşlemeleri.',
  permission: 'read',
  // The parameters are ignored, as the report has no filter. Its data comes from the shared
  // database behind the context, not from ctx.db directly.
  build: (_params, ctx) => eslemeBelgesi(sharedDataOf(ctx.db)),
};
