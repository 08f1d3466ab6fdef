import type { ShellPage } from '#shell/types.ts';
import { afterPaint, waitUntil } from '../probes.ts';

// Runs in the page: it crosses to it as text.
function typeInPage(selector: string, text: string): boolean {
  const field = document.querySelector(selector);
  if (!(field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement)) return false;
  const { prototype } = field instanceof HTMLInputElement ? HTMLInputElement : HTMLTextAreaElement;
  // The form hears only of a value that came through the browser's own setter.
  Object.getOwnPropertyDescriptor(prototype, 'value')?.set?.call(field, text);
  field.dispatchEvent(new Event('input', { bubbles: true }));
  return true;
}

/** Types a text in place of what the first such field holds; false without such a field. */
export const typeInto = (page: ShellPage, selector: string, text: string): Promise<boolean> =>
  page.run(`(${typeInPage})(${JSON.stringify(selector)}, ${JSON.stringify(text)})`);

/** Sends a key to the element, to the document without one. */
export const pressKey = (page: ShellPage, key: string, selector?: string): Promise<unknown> =>
  page.run(`(${selector ? `document.querySelector(${JSON.stringify(selector)})` : 'document'})
    ?.dispatchEvent(new KeyboardEvent('keydown', { key: ${JSON.stringify(key)}, bubbles: true, cancelable: true }))`);

export const waitForSelector = (page: ShellPage, selector: string): Promise<boolean> =>
  waitUntil(page, `document.querySelector(${JSON.stringify(selector)}) !== null`);

/** Clicks the first such element in the middle of the view; false without one. */
export const clickSelector = (page: ShellPage, selector: string): Promise<boolean> =>
  page.run(`(() => {
    const element = document.querySelector(${JSON.stringify(selector)});
    element?.scrollIntoView({ block: 'center' });
    element?.focus();
    element?.click();
    return element !== null;
  })()`);

/** What a user presses: the element that carries a mark, or the button that bears exactly this text. */
export type ClickTarget = { smoke: string } | { label: string };

export const marked = (id: string): string => `:is([data-smoke="${id}"], [data-testid="${id}"])`;

/** Presses the first usable one within `scope`; false without one. */
export function clickScript(target: ClickTarget, scope = 'body'): string {
  const selector = 'smoke' in target ? marked(target.smoke) : 'button';
  const label = 'label' in target ? target.label : null;
  return `(() => {
    const label = ${JSON.stringify(label)};
    const found = document.querySelectorAll(${JSON.stringify(`:is(${scope}) ${selector}:not(:disabled)`)});
    const element = [...found].find((one) => label === null || one.textContent.trim() === label);
    element?.click();
    return element !== undefined;
  })()`;
}

export const clickButton = (page: ShellPage, label: string, scope?: string): Promise<boolean> =>
  page.run(clickScript({ label }, scope));

/** Types a text into a form's last field and sends the form, as the Enter key does; false without such a field. */
export async function typeAndSubmit(page: ShellPage, selector: string, text: string): Promise<boolean> {
  const typed = await typeInto(page, selector, text);
  // The form has to hear of the text before it is sent.
  await afterPaint(page);
  await page.run(`document.querySelector(${JSON.stringify(selector)})?.form?.requestSubmit()`);
  return typed;
}
