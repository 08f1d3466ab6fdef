/*
 * Turns the stored menu overrides into the texts shown above the menu list: a count, the points to
 * note and what is left to do. menuOzeti counts open headings, closed headings and closed
 * sections, then passes plain numbers and flags to whatHappens and whatWaits. Everything is
 * computed from the arguments, so the same input gives the same sentences.
 */
import {
  isMenuGroupEnabled,
  isMenuSectionEnabled,
  type MenuOverrides,
  showsWasOpenBadge,
} from '#shared/yonetim/interface/menu.ts';

interface Place {
  id: string;
  title: string;
  sections: readonly { id: string }[];
}

export interface MenuSummary {
  neOluyor: string;
  dikkat: string[];
  bekleyen: string[];
}

/**
 * Joins titles the Turkish way, so three of them read "A, B ve C".
 */
const list = new Intl.ListFormat('tr');

function whatHappens(open: number, closed: number, closedSections: number): string {
  if (!closed) return `Menüdeki ${open} başlığın hepsi açık.`;
  // Both branches bring their own full stop, which is why the sentence below ends without one.
  const sections = closedSections ? `; açık başlıklarda ${closedSections} sekme de kapalı.` : '.';
  return `Menüde ${open} başlık açık, ${closed} başlık kapalı${sections}`;
}

function whatWaits(canManage: boolean, wasOpen: boolean): string {
  // The missing right is tested first, so a reader who can't change the menu is never told to
  // press a button, even when a heading was closed by the update.
  if (!canManage)
    return 'Bir başlığın açılmasını istiyorsanız programın sahibine veya yöneticisine başvurun.';
  return wasOpen
    ? 'Kullandığınız bir başlık kapandıysa "Geri aç" düğmesiyle bir tıkla yeniden açın.'
    : 'Bekleyen bir işlem yok; gerektiğinde başlıkları ve sekmeleri açıp kapatabilirsiniz.';
}

/** What the menu screen says before its list. */
export function menuOzeti(
  groups: readonly Place[],
  overrides: MenuOverrides,
  canManage: boolean,
  upgraded: boolean,
): MenuSummary {
  const open = groups.filter(({ id }) => isMenuGroupEnabled(overrides, id));
  const closed = groups.length - open.length;
  // Sections are looked up only under open headings, since a closed heading already hides its own.
  // With one heading closed and two sections closed under an open one, the result is 2 whatever
  // the closed heading holds.
  const closedSections = open.flatMap((group) =>
    group.sections.filter(({ id }) => !isMenuSectionEnabled(overrides, group.id, id)),
  ).length;
  const wasOpen = groups.filter(({ id }) => showsWasOpenBadge(overrides, id, upgraded));
  // Conditions that fail leave false in the array and the filter drops it. The sentence about the
  // whole installation has no condition, so the list is never empty.
  const dikkat = [
    wasOpen.length > 0 &&
      `${list.format(wasOpen.map(({ title }) => title))} önceden açıktı; bu sürümde varsayılan olarak kapatıldı. Verileri silinmedi, kapalıyken de korunur.`,
    closed + closedSections > 0 &&
      'Kapalı başlığın ve sekmenin ekranları menüden kalkar, Ctrl+K sonuçlarında "kapalı modül" işaretiyle görünür; adresle açılırsa "Bu modül kapalı" sayfası görünür.',
    'Bu ayar kuruluma aittir, tüm kullanıcıları etkiler; ekranı görebilmek için ayrıca kullanıcının modül yetkisi de gerekir.',
    !canManage && 'Menüyü yalnız sahip ve yönetici değiştirebilir; siz yalnız görüntüleyebilirsiniz.',
  ].filter((sentence) => sentence !== false);
  return {
    neOluyor: whatHappens(open.length, closed, closedSections),
    dikkat,
    bekleyen: [whatWaits(canManage, wasOpen.length > 0)],
  };
}
