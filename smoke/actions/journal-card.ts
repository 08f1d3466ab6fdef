import type { ShellPage } from '#shell/types.ts';
import { inPage } from '../probes.ts';
import { scanBadText } from '../text/bad-text.ts';

/** Brings the card into view. Runs in the page: it crosses to it as text. */
function readInPage() {
  const card = document.querySelector<HTMLElement>('[data-yevmiye="kart"]');
  if (!card) return null;
  card.scrollIntoView({ block: 'start' });
  const tooWide = (box: Element) => box.scrollWidth > box.clientWidth + 1;
  const amountOf = (cell: Element | undefined) => cell?.textContent?.replace('₺', '').trim() ?? '';
  const entries = [...card.querySelectorAll<HTMLElement>('[data-yevmiye-madde]')];
  const rows = entries.flatMap((entry) => [...entry.querySelectorAll('tbody tr')]);
  return {
    balanced: card.dataset.yevmiyeDengeli === 'evet',
    unbalanced: entries.filter((entry) => entry.dataset.yevmiyeDengeli === 'hayir').length,
    lines: rows.map((row) => {
      const cells = [...row.querySelectorAll('td')];
      const [debit, credit] = cells.slice(-2).map(amountOf);
      return `${cells[0]?.textContent} ${debit || `−${credit}`}`;
    }),
    text: card.innerText,
    overflow: tooWide(card) || tooWide(document.getElementById('icerik') ?? document.body),
  };
}

/** The suggested entries on the screen: each line with its account and its debit, or its credit with a minus. */
export async function readJournalCard(page: ShellPage) {
  const card = await inPage(page, readInPage);
  if (!card) return null;
  const { text, ...rest } = card;
  return {
    ...rest,
    disclaimer: text.includes('Kaydın doğruluğundan kullanıcı sorumludur'),
    dayanak: text.includes('Dayanak:'),
    badText: scanBadText(text),
  };
}
