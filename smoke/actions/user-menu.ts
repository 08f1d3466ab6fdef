/*
 * Opens the user's menu with the keyboard, reads its text and avatar marks in one script, and can
 * press its first item. Choosing an item expects the menu to be open already.
 */
import type { ShellPage } from '#shell/types.ts';
import { afterPaint } from '../probes.ts';
import { pressKey, waitForSelector } from './fields.ts';

const MENU = '[role="menu"]';
/**
 * Matches the start of the label only, so whatever follows these words doesn't matter.
 */
const TRIGGER = '[aria-label^="Kullanıcı menüsü"]';

/** Whether a place shows its user's picture ("resim") or his initials ("harf"). */
type AvatarMark = 'resim' | 'harf' | null;

export interface UserMenuLook {
  text: string;
  firstItem: string;
  labelAvatar: AvatarMark;
  triggerAvatar: AvatarMark;
}

/** Opens the user's menu from the keyboard and reads it. */
export async function openUserMenu(page: ShellPage): Promise<UserMenuLook> {
  await page.run(`document.querySelector('${TRIGGER}')?.focus()`);
  await pressKey(page, 'Enter', TRIGGER);
  await waitForSelector(page, MENU);
  // The menu may be in the document before it is drawn, so reading waits for two animation frames.
  await afterPaint(page);
  return page.run(`(() => {
    const menu = document.querySelector('${MENU}');
    const avatarIn = (place) => place?.querySelector('[data-avatar]')?.dataset.avatar ?? null;
    return {
      text: menu?.innerText ?? '',
      firstItem: menu?.querySelector('[role="menuitem"]')?.innerText.trim() ?? '',
      labelAvatar: avatarIn(menu),
      triggerAvatar: avatarIn(document.querySelector('${TRIGGER}')),
    };
  })()`);
}

/**
 * Without an open menu nothing is pressed and no error is raised.
 */
export const chooseFirstMenuItem = (page: ShellPage): Promise<unknown> =>
  page.run(`document.querySelector('${MENU} [role="menuitem"]')?.click()`);
