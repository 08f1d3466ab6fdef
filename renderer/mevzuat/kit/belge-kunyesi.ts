/*
 * Builds one line of text from the facts of a stored document, leaving out those it lacks, so no
 * separator stands beside a gap.
 */
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { formatDate } from '#shared/text/dates.ts';

type Belge = OperationOutput<'mevzuat.surumler'>['belge'];

/** What identifies a stored text beside its name. */
export function belgeKunyesi(belge: Belge): string {
  const { numara, yayimTarihi, resmiGazeteTarihi, resmiGazeteSayisi } = belge;
  // Date and number are joined first, since either may be missing: with the date alone the part
  // reads "Resmî Gazete: 10.06.1949".
  const gazete = [
    resmiGazeteTarihi && formatDate(resmiGazeteTarihi),
    resmiGazeteSayisi && `${resmiGazeteSayisi} sayılı`,
  ].filter(Boolean);
  const parts = [
    belge.turAdi,
    numara && `No ${numara}`,
    yayimTarihi && `${formatDate(yayimTarihi)} tarihli`,
    gazete.length > 0 && `Resmî Gazete: ${gazete.join(', ')}`,
    belge.yururlukDurumu === 'mulga' && 'Mülga',
    belge.kaynakAdi,
  ];
  return parts.filter(Boolean).join(' · ');
}
