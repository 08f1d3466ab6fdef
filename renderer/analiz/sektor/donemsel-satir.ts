import type { RatioCard } from '#shared/contracts/analiz/analiz-gorunum.ts';
import type { SectorComparisonRow } from '#shared/contracts/oran/sektor-kiyas.ts';
import { notCompared } from '#shared/oran/sektor/rows.ts';
import { DONEMSEL_PUANLANMAZ_NEDENI, donemselDeger } from '../donem-gorunumu/donem-gorunumu.ts';

/** A row with the interim period's own value, which the sector's yearly figures can't judge. */
export const donemselSatir = (row: SectorComparisonRow, card: RatioCard): SectorComparisonRow => ({
  ...row,
  ...notCompared({ value: null, status: 'eksik', sources: [], note: DONEMSEL_PUANLANMAZ_NEDENI }),
  firm: donemselDeger(card),
  positionLabel: 'Dönemsel görünümde kıyaslanmaz',
  assessmentLabel: 'Puanlanmaz',
  vdk: row.vdk && { ...row.vdk, adverseDeviation: null },
  comment: 'Dönemsel görünümde bu oran ara dönemin kendi değeriyle gösterilir ve sektörle puanlanmaz.',
});
