/** The screen of the release notes; the application menu leads there too. */
export const RELEASE_NOTES_ROUTE = '/yonetim/surum-notlari';
