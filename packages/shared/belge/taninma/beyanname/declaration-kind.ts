import type { TextLine } from './text-lines.ts';

/** The declarations that are known by their title. */
export type TitledDeclaration = 'kdv1' | 'kdv2' | 'muhtasar' | 'gecici' | 'kurumlar' | 'ba' | 'bs';

const TITLE_LINES = 60;

/** The order decides where a return mentions other taxes too. */
export function beyannameTuruTani(lines: readonly TextLine[]): TitledDeclaration | null {
  const head = lines
    .slice(0, TITLE_LINES)
    .map(({ text }) => text)
    .join(' | ');
  if (head.includes('muhtasar')) return 'muhtasar';
  if (head.includes('katma deger vergisi')) return /\( ?2 ?no|kdv ?2(?![\d.,])/.test(head) ? 'kdv2' : 'kdv1';
  if (head.includes('gecici vergi beyannamesi')) return 'gecici';
  if (head.includes('kurumlar vergisi beyannamesi')) return 'kurumlar';
  if (/form ?ba\b|mal ve hizmet alimlarina iliskin bildirim/.test(head)) return 'ba';
  if (/form ?bs\b|mal ve hizmet satislarina iliskin bildirim/.test(head)) return 'bs';
  return null;
}
