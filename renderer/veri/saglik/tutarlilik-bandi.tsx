/*
 * Shows which basic consistency checks failed for the figures of a report or screen, and takes no
 * space when there is nothing to show. TutarlilikBandi fetches the evaluation, and gateItems picks
 * the entries that refer to a known check and splits their text into difference, reason and place.
 */
import type { KritikMadde } from '#kit/ozet/ozet-girdisi.ts';
import { KritikBolgesi } from '#kit/ozet/ozet-seridi.tsx';
import { KONTROL_ISARETI, TEMEL_TUTARLILIK_KONTROLLERI } from '#shared/rapor/degerlendirme/consistency.ts';
import { useApiQuery } from '../../app/api/hooks.ts';

const DATA_CHECKS = 'Veri > Veri Sağlığı > Veri kontrolü';
/**
 * For 30 seconds a fetched evaluation counts as fresh, so mounting the band again with the same
 * code and params reuses it.
 */
const FRESH_MS = 30_000;

const titleOf = (kod: string) => TEMEL_TUTARLILIK_KONTROLLERI.get(kod)?.baslik ?? 'Temel tutarsızlık';
/**
 * Finds the amount after a word starting with 'fark': 'fark: 1.250,00 TL.' gives '1.250,00 TL'.
 * The number must start and end with a digit, so it takes at least two digits; otherwise the
 * result is null.
 */
const farkMetniniAyikla = (text = ''): string | null =>
  /\bfark\S*:? ([−-]?\d[\d.,]*\d(?:\s?(?:₺|TL))?)/i.exec(text)?.[1] ?? null;

interface Attention {
  metin: string;
  hedef?:
    | { rota: string; parametreler?: Record<string, string> | undefined; referans?: string | undefined }
    | null
    | undefined;
}

export function gateItems(attention: readonly Attention[]): KritikMadde[] {
  return attention.flatMap(({ metin, hedef }) => {
    // The check's code stands between the marker and an optional '@', whose remainder is ignored.
    const [kod = ''] = hedef?.referans?.startsWith(KONTROL_ISARETI)
      ? hedef.referans.slice(KONTROL_ISARETI.length).split('@')
      : [];
    if (!hedef || !TEMEL_TUTARLILIK_KONTROLLERI.has(kod)) return [];
    const body = metin.replace(/^Temel tutarsızlık:/, '').trim();
    // 'A. Bakılacak yer: Mizan.' gives the reason 'A.' and the label 'Mizan'. Without that phrase
    // the whole body is the reason and the label falls back to DATA_CHECKS.
    const [, reason = body, place = ''] = /^(.*?)Bakılacak yer:(.*)$/s.exec(body) ?? [];
    const etiket = place.trim().replace(/\.$/, '') || DATA_CHECKS;
    const yer = { etiket, rota: hedef.rota, ...(hedef.parametreler && { arama: hedef.parametreler }) };
    return { kod, baslik: titleOf(kod), fark: farkMetniniAyikla(body), neden: reason.trim() || body, yer };
  });
}

interface Props {
  /** Of a report or a screen, with its parameters. */
  code: string;
  params: Record<string, string>;
  enabled?: boolean;
}

/** The basic checks that the run behind a screen's figures has failed. */
export function TutarlilikBandi({ code, params, enabled = true }: Props) {
  const { data, isError } = useApiQuery(
    'degerlendirme.getir',
    { code, params },
    { enabled, staleTime: FRESH_MS, retry: false },
  );
  // A disabled or failed query can still hold data from an earlier fetch, so both are tested again
  // before it is shown. A failure hides the band without a message.
  const items = enabled && !isError ? gateItems(data?.degerlendirme?.dikkat ?? []) : [];
  if (!items.length) return null;
  return (
    <section aria-label="Tutarlılık" className="grid gap-2">
      <h2 className="font-semibold text-danger">Tutarlılık: {items.length} temel kontrol geçmedi</h2>
      <KritikBolgesi maddeler={items} />
    </section>
  );
}
