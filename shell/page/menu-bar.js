// The menu bar of the window's own frame. An application window of the browser has none.
if (self === top) {
  /** @param {import('../window/messages.ts').PageMessage} message */
  const tell = (message) => shellSend(JSON.stringify(message));

  /**
   * @template {keyof HTMLElementTagNameMap} Tag
   * @param {Tag} tag @param {Record<string, string>} attributes @param {(Node | string)[]} children
   */
  const draw = (tag, attributes, ...children) => {
    const element = document.createElement(tag);
    for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, value);
    element.append(...children);
    return element;
  };
  // Looked up at each call, because the script runs before the document is built. The cast hides
  // that there may be no bar yet.
  const bar = () => /** @type {HTMLElement} */ (document.querySelector('[role=menubar]'));
  /** @returns {HTMLButtonElement[]} */
  const titles = () =>
    [...bar().querySelectorAll('button')].filter((button) => button.ariaHasPopup === 'menu');
  const program = () => document.querySelector('iframe');

  /** @param {string} accelerator */
  const readable = (accelerator) =>
    accelerator.replace('CmdOrCtrl', /Mac/.test(navigator.userAgent) ? '⌘' : 'Ctrl').replace('Plus', '+');

  /** @param {HTMLButtonElement | undefined} title */
  const open = (title) => {
    // At most one list is shown: the given title's opens and the others fold. With undefined all
    // of them fold.
    for (const other of titles()) {
      other.ariaExpanded = String(other === title);
      const list = other.nextElementSibling;
      if (list instanceof HTMLElement) list.hidden = other !== title;
    }
  };
  const close = () => {
    open(undefined);
    program()?.focus();
  };
  // The open menu is remembered nowhere but in aria-expanded, so `open` has to keep that attribute
  // and the list's visibility in step.
  const expanded = () => titles().find((title) => title.ariaExpanded === 'true');

  /** @param {import('../window/messages.ts').MenuView} view @param {number} menu */
  const drawMenu = ({ label, items }, menu) => {
    const title = draw(
      'button',
      { role: 'menuitem', 'aria-haspopup': 'menu', 'aria-expanded': 'false' },
      label,
    );
    title.onpointerdown = (event) => {
      event.preventDefault();
      if (expanded() === title) close();
      else open(title);
    };
    // Passing over a title switches menus only while one is already open.
    title.onpointerenter = () => expanded() && open(title);
    const drawn = items.map((entry, item) => {
      if (entry === 'separator') return draw('div', { role: 'separator' });
      // 'CmdOrCtrl+Plus' is drawn as 'Ctrl++', or as '⌘++' on a Mac.
      const shortcut = entry.accelerator ? [draw('kbd', {}, readable(entry.accelerator))] : [];
      const button = draw('button', { role: 'menuitem', tabindex: '-1' }, entry.label, ...shortcut);
      button.onpointerenter = () => button.focus();
      // The item is named by its place in the list that the program gave. Separators count too, so
      // an item after one separator and one entry is 2.
      button.onclick = () => {
        close();
        tell({ kind: 'menu', menu, item });
      };
      return button;
    });
    const list = draw('div', { role: 'menu', 'aria-label': label }, ...drawn);
    list.hidden = true;
    return draw('div', { class: 'menu' }, title, list);
  };

  /** @param {number} step */
  const moveAcross = (step) => {
    const all = titles();
    const current = expanded() ?? all.find((title) => title.matches(':focus'));
    // `at` counts negative places from the end, so the row is a ring: of three titles, -1 from the
    // first gives the last, and 1 from the last gives 3 % 3 = 0.
    const next = all.at(((current ? all.indexOf(current) : 0) + step) % all.length);
    // With no menu open, the arrows only move the focus along the titles.
    if (expanded()) open(next);
    next?.focus();
  };
  /** @param {number} step */
  const moveDown = (step) => {
    const title = expanded() ?? titles().find((button) => button.matches(':focus'));
    // The list must be shown before one of its entries can take the focus.
    open(title);
    const entries = [...(title?.nextElementSibling?.querySelectorAll('button') ?? [])];
    const current = entries.findIndex((entry) => entry.matches(':focus'));
    // No focused entry counts as -1, so a step down lands on 0. A step up would give -2, the last
    // but one, hence the case of its own.
    const next = current < 0 && step < 0 ? -1 : (current + step) % entries.length;
    entries.at(next)?.focus();
  };
  /** @type {Record<string, () => void>} */
  const KEYS = {
    ArrowLeft: () => moveAcross(-1),
    ArrowRight: () => moveAcross(1),
    ArrowDown: () => moveDown(1),
    ArrowUp: () => moveDown(-1),
    Escape: close,
    Tab: close,
    F10: close,
  };

  // The guard calls this for F10, also from the program's frame. The title takes the focus, so the
  // next keys reach the bar's own listener.
  window.shellOpenMenu = () => {
    const [first] = titles();
    open(first);
    first?.focus();
  };
  globalThis.shellMenu = (menus) => {
    bar().replaceChildren(...menus.map(drawMenu));
    // The guard of each frame looks here to tell the menu's shortcuts from other keys. Entries
    // without a shortcut add nothing.
    const accelerators = menus.flatMap(({ items }) =>
      items.flatMap((entry) => (entry === 'separator' ? [] : (entry.accelerator ?? []))),
    );
    window.shellAccelerators = new Set(accelerators);
  };

  document.addEventListener('DOMContentLoaded', () => {
    // The blank page with which the engine starts may still be loading.
    if (!bar()) return;
    bar().addEventListener('keydown', (event) => {
      const act = KEYS[event.key];
      if (!act) return;
      // This also tells the guard that the key is answered. Otherwise F10 would close the menu
      // here and the guard would open it again.
      event.preventDefault();
      act();
    });
    addEventListener('pointerdown', ({ target }) => {
      if (expanded() && target instanceof Node && !bar().contains(target)) close();
    });
    // A press in the program's page never reaches this frame's listeners, but the focus it takes
    // does. `close` would pull the focus into the page even when the whole window loses it.
    addEventListener('blur', () => open(undefined));

    const frame = program();
    // Each load brings a new document, so its root has to be observed anew.
    frame?.addEventListener('load', () => {
      frame.focus();
      const root = frame.contentDocument?.documentElement;
      if (!root) return;
      const followTheme = () => {
        document.documentElement.style.colorScheme = getComputedStyle(root).colorScheme;
        document.documentElement.style.removeProperty('--first-color');
      };
      // A theme is switched by the root's class or style, so other changes aren't watched.
      new MutationObserver(followTheme).observe(root, { attributeFilter: ['class', 'style'] });
      followTheme();
    });
  });

  globalThis.shellContentArea = () => {
    const { x = 0, y = 0, width = 0, height = 0 } = program()?.getBoundingClientRect() ?? {};
    return { x, y, width, height };
  };

  const ZOOM_KEY = 'zv.yakinlik';
  // The stored factor is looked up in this list, so it has to be one of its values.
  const STEPS = [0.5, 0.67, 0.75, 0.8, 0.9, 1, 1.1, 1.25, 1.5, 1.75, 2];
  const zoom = () => Number(localStorage.getItem(ZOOM_KEY) ?? 1);
  const applyZoom = () => program()?.style.setProperty('zoom', String(zoom()));
  globalThis.shellZoom = (change) => {
    // From 1, at place 5, 'in' leads to 1.1. Beyond either end there is no step and the factor
    // stays, as with 'in' at 2.
    const step = STEPS.indexOf(zoom()) + { in: 1, out: -1, reset: 0 }[change];
    localStorage.setItem(ZOOM_KEY, String(change === 'reset' ? 1 : (STEPS[step] ?? zoom())));
    applyZoom();
  };
  document.addEventListener('DOMContentLoaded', applyZoom);

  let resized = 0;
  addEventListener('resize', () => {
    // Dragging an edge sends many of these events; the program hears once, 200 ms after the last.
    clearTimeout(resized);
    resized = setTimeout(() => {
      const { availWidth: width, availHeight: height } = screen;
      tell({ kind: 'resized', screen: { width, height } });
    }, 200);
  });
}
