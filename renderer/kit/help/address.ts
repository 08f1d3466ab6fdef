import { openScreen } from '../page/open-screen.ts';

export const HELP_ROUTE = '/yonetim/yardim';
export const HELP_BASE_URL = 'zv://app/yardim/';
export const HELP_HTML_NAME = 'Zevra-Kullanim-Kitapcigi.html';

/** The search parameters that open the help screen at a topic. */
export const helpSearch = (topic: string) => ({ konu: topic });

/** The booklet for a frame inside the window, in the window's own light or dark look. */
export function helpFrameUrl(topic: string | undefined, dark: boolean): string {
  const page = `${HELP_BASE_URL}${HELP_HTML_NAME}?embed=1&tema=${dark ? 'koyu' : 'acik'}`;
  return topic ? `${page}#konu=${encodeURIComponent(topic)}` : page;
}

/** The screen that the window shows now. */
export const currentScreenPath = (): string => window.location.hash.slice(1).split('?')[0] || '/';

/** Opens the booklet in the window's help screen. */
export function openHelp(topic: string): void {
  openScreen(HELP_ROUTE, helpSearch(topic));
}
