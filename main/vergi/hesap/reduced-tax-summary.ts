/*
 * Describes how the printed reduced corporate tax calculation is summed up: its legal basis, its
 * disclaimer and the caveats that depend on the saved row. The definition hands caveatsOf to the
 * summary as ekBulgular, which looks the row up again by the report's kayit parameter.
 */
import { hedef, maddeOlustur } from '#shared/rapor/degerlendirme/items.ts';
import type { AttentionItem } from '#shared/rapor/degerlendirme/summary.ts';
import { textParam } from '#shared/rapor/params.ts';
import { VERGI_ARAC_RAPOR_KODLARI } from '#shared/vergi/tools.ts';
import { findById } from '../../db/history/save.ts';
import { taxCalculations } from '../../db/schema/index.ts';
import type { DocumentSummaryDefinition } from '../../rapor/assessment/document-summary.ts';
import type { ProviderInput } from '../../rapor/assessment/providers.ts';

const caveat = (text: string, route: string, referans: string) =>
  maddeOlustur('orta', text, { hedef: hedef(route, { referans }), zorunlu: true });

function caveatsOf({ params, ctx }: ProviderInput): AttentionItem[] {
  // No parameter, blanks or an unknown id lead to an empty list, not to an error.
  const id = textParam(params, 'kayit')?.trim();
  const saved = id && findById(ctx, taxCalculations, id);
  if (!saved) return [];
  // Each condition yields false where it doesn't hold, and the filter drops that. The projection
  // is recognised by its exact text in the stored JSON, so this depends on the JSON being written
  // without spaces around the colon.
  return [
    saved.unverified &&
      caveat(
        'Bu hesap onaylanmamış (doğrulanmalı) yasal parametreyle üretildi; sonuç ön değerlendirmedir.',
        '/uyum/yasal-parametreler',
        'Parametreler',
      ),
    saved.inputJson.includes('"senaryo":"projeksiyon"') &&
      caveat(
        'Bu kayıt projeksiyondur; gerçekleşmiş hak yalnız katkı kullanım defterindeki kayıtlardır.',
        '/tesvik/katki-defteri',
        'Katkı Kullanım Defteri',
      ),
  ].filter((item) => item !== false);
}

export const indirimliKvTanimi: DocumentSummaryDefinition = {
  kod: VERGI_ARAC_RAPOR_KODLARI.indirimliKv,
  konu: 'İndirimli kurumlar vergisi dönem hesabı',
  rota: '/uyum/hesap/indirimli-kv',
  dayanak: [
    'KVK md. 32/A (indirimli kurumlar vergisi) ve md. 32/C (yurt içi asgari kurumlar vergisi)',
    'Teşvik belgesi, katkı kullanım defteri ve kullanılan yasal parametre sürümleri',
  ],
  dar: true,
  uyari:
    'Bu hesap bilgilendirme amaçlıdır; projeksiyon gerçekleşmiş hak değildir. Beyan ve ödeme mükellefin sorumluluğundadır.',
  ekBulgular: caveatsOf,
};
