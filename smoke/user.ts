import { setTimeout as sleep } from 'node:timers/promises';
import { isDeepStrictEqual } from 'node:util';
import type { ShellPage } from '#shell/types.ts';
import { PATIENCE_MS } from './patience.ts';

const POLL_MS = 25;

// These two run in the page: they cross to it as text.

/** Presses the first usable control within `scope` whose name begins so; a check box is named by its label. */
function pressInPage(scope: string, name: string): boolean {
  const controls = document.querySelectorAll<HTMLElement>(`:is(${scope}) :is(a, button):not(:disabled)`);
  const labelOf = (one: HTMLElement) =>
    one instanceof HTMLButtonElement ? (one.labels[0]?.innerText ?? '') : '';
  const control = [...controls].find((one) =>
    (one.getAttribute('aria-label') ?? (one.innerText.trim() || labelOf(one)))
      .replace(/\s+/g, ' ')
      .trim()
      .startsWith(name),
  );
  for (const type of ['mousedown', 'mouseup', 'click'])
    control?.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true }));
  return control !== undefined;
}

/** Types into the field within `scope` whose label begins so. */
function writeInPage(scope: string, name: string, text: string): boolean {
  const labels = [...document.querySelectorAll<HTMLLabelElement>(`:is(${scope}) label`)];
  const field = labels.find(({ innerText }) => innerText.trim().startsWith(name))?.control;
  if (!(field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement)) return false;
  field.focus();
  // The window's own setter would hide the change from it.
  const prototype = field instanceof HTMLInputElement ? HTMLInputElement : HTMLTextAreaElement;
  Object.getOwnPropertyDescriptor(prototype.prototype, 'value')?.set?.call(field, text);
  field.dispatchEvent(new Event('input', { bubbles: true }));
  field.blur();
  return true;
}

/** Takes the choice that begins so from the list within `scope` whose name begins so, which it opens first. */
function chooseInPage(scope: string, name: string, choice: string): boolean {
  const pressEnter = (on: Element | undefined) =>
    on?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }));
  const lists = document.querySelectorAll(`:is(${scope}) [role="combobox"]`);
  const list = [...lists].find((one) => one.getAttribute('aria-label')?.startsWith(name));
  const choices = document.querySelectorAll<HTMLElement>('[role="listbox"] [role="option"]');
  const wanted = [...choices].find(({ innerText }) => innerText.trim().startsWith(choice));
  if (wanted) pressEnter(wanted);
  else if (list?.getAttribute('aria-expanded') === 'false') pressEnter(list);
  return wanted !== undefined;
}

/** The amounts in the table row with that heading, as they are printed. */
function amountsInPage(heading: string): string[] | null {
  const row = [...document.querySelectorAll<HTMLElement>('main th[scope="row"]')]
    .find((cell) => cell.innerText.split('\n').some((line) => line.trim() === heading))
    ?.closest('tr');
  if (!row) return null;
  return [...row.querySelectorAll('td')].map(
    (cell) => /[−(]?[\d.]+,\d\d/.exec(cell.innerText)?.[0].replace('(', '−') ?? '',
  );
}

/** Works the window by the words on it, and waits for what he wants to see. */
export class User {
  readonly #page: ShellPage;

  constructor(page: ShellPage) {
    this.#page = page;
  }

  async opens(route: string): Promise<void> {
    await this.#page.run(`location.hash = ${JSON.stringify(`#${route}`)}`);
  }

  presses(name: string, scope = 'main'): Promise<void> {
    return this.#until(`“${name}” düğmesi bulunamadı`, true, `(${pressInPage})(${argumentsOf(scope, name)})`);
  }

  /** Opens the row of a list that has the text in a cell of its own, else the first that holds it. */
  opensRow(text: string): Promise<void> {
    const script = `(() => {
      const text = ${argumentsOf(text)};
      const rows = [...document.querySelectorAll('main tr')];
      const row = rows.find(({ cells }) => [...cells].some((cell) => cell.innerText.trim() === text))
        ?? rows.find(({ innerText }) => innerText.includes(text));
      row?.click();
      return row !== undefined;
    })()`;
    return this.#until(`“${text}” satırı bulunamadı`, true, script);
  }

  writes(name: string, text: string, scope = 'main'): Promise<void> {
    const script = `(${writeInPage})(${argumentsOf(scope, name, text)})`;
    return this.#until(`“${name}” alanı bulunamadı`, true, script);
  }

  chooses(name: string, choice: string, scope = 'main'): Promise<void> {
    const script = `(${chooseInPage})(${argumentsOf(scope, name, choice)})`;
    return this.#until(`“${name}” listesinde “${choice}” bulunamadı`, true, script);
  }

  sees(text: string, scope = 'body'): Promise<void> {
    const script = `[...document.querySelectorAll(${argumentsOf(scope)})]
      .some((part) => part.innerText.replace(/\\s+/g, ' ').includes(${argumentsOf(text)}))`;
    return this.#until(`“${text}” görünmedi`, true, script);
  }

  /** Every given row of the statement on the screen has these amounts, from left to right. */
  async reads(rows: Readonly<Record<string, readonly string[]>>): Promise<void> {
    for (const [heading, amounts] of Object.entries(rows))
      await this.#until(
        `“${heading}” satırı ${amounts.join(' | ')} olmalıydı`,
        amounts,
        `(${amountsInPage})(${argumentsOf(heading)})`,
      );
  }

  async #until(failure: string, wanted: unknown, script: string): Promise<void> {
    const deadline = Date.now() + PATIENCE_MS;
    for (;;) {
      const found = await this.#page.run(script);
      if (isDeepStrictEqual(found, wanted)) return;
      if (Date.now() > deadline)
        throw new Error(found ? `${failure}; görülen: ${JSON.stringify(found)}.` : `${failure}.`);
      await sleep(POLL_MS);
    }
  }
}

const argumentsOf = (...values: string[]) => values.map((value) => JSON.stringify(value)).join(', ');
