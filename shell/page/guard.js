// Runs in every frame before the page's scripts, in a world that they can't reach. It keeps the page inside its
// window: what a browser would answer with a tab, a tool or another program goes to the program instead.
{
  /** @param {import('../window/messages.ts').PageMessage} message */
  const tell = (message) => shellSend(JSON.stringify(message));

  /** @type {Record<number, string>} */
  const KEY_NAMES = { 46: 'Delete', 96: '0', 107: 'Plus', 109: '-', 187: 'Plus', 189: '-' };
  // Many layouts, the Turkish among them, have these signs on a digit's key.
  /** @type {Record<string, string>} */
  const SIGNS = { '+': 'Plus', '-': '-' };
  // Letters by key code, as the browser reads its own shortcuts: under a Turkish layout the letter itself differs.
  /** @param {KeyboardEvent} event */
  const acceleratorOf = ({ ctrlKey, metaKey, altKey, shiftKey, keyCode, key }) => {
    const isLetterOrDigit = keyCode >= 48 && keyCode <= 90;
    const sign = SIGNS[key];
    const name = sign ?? KEY_NAMES[keyCode] ?? (isLetterOrDigit ? String.fromCharCode(keyCode) : key);
    const held = [(ctrlKey || metaKey) && 'CmdOrCtrl', altKey && 'Alt', shiftKey && !sign && 'Shift'];
    return [...held.filter(Boolean), name].join('+');
  };

  /** @returns {Element | null} The frame of the program's page in which this document stands; none for that page itself. */
  const frameInPage = () => (parent === top ? null : frameElement);

  const MENU_KEY = 'F10';
  const BROWSER_SHORTCUTS = new Set([
    'F1',
    'F3',
    'F5',
    'F6',
    'F7',
    'F11',
    'F12',
    'Shift+F5',
    'Shift+Escape',
    'Alt+Home',
    'CmdOrCtrl+F4',
    'CmdOrCtrl+F5',
    ...['D', 'G', 'H', 'J', 'L', 'N', 'O', 'P', 'R', 'S', 'T', 'U', 'W', '0', 'Plus', '-'].map(
      (key) => `CmdOrCtrl+${key}`,
    ),
    ...['A', 'B', 'C', 'D', 'Delete', 'I', 'J', 'M', 'N', 'O', 'P', 'R', 'S', 'T', 'W', 'Plus'].map(
      (key) => `CmdOrCtrl+Shift+${key}`,
    ),
  ]);

  addEventListener(
    'keydown',
    (event) => {
      const frame = frameInPage();
      if (frame) {
        // The page answers its shortcuts wherever the keyboard is, and its own guard what it leaves.
        const isShortcut = event.ctrlKey || event.metaKey || /^F\d/.test(event.key);
        if (isShortcut && !frame.dispatchEvent(new KeyboardEvent('keydown', event))) event.preventDefault();
        return;
      }
      const accelerator = acceleratorOf(event);
      const inMenu = top?.shellAccelerators?.has(accelerator);
      if (!inMenu && accelerator !== MENU_KEY && !BROWSER_SHORTCUTS.has(accelerator)) return;
      // Added now, it runs after all of the page's listeners: what the page answered itself is not ours.
      addEventListener(
        'keydown',
        (same) => {
          if (same !== event || event.defaultPrevented) return;
          event.preventDefault();
          if (accelerator === MENU_KEY) top?.shellOpenMenu?.();
          else if (inMenu) tell({ kind: 'accelerator', accelerator });
        },
        { once: true },
      );
    },
    true,
  );

  // The browser's own zoom would enlarge the menu bar too. The pointer may be over another frame than the keyboard.
  addEventListener('wheel', (event) => event.ctrlKey && event.preventDefault(), { passive: false });

  // Who reads in a frame of the page is at work there, too.
  for (const sign of ['mousemove', 'mousedown', 'keydown', 'wheel'])
    addEventListener(sign, () => frameInPage()?.dispatchEvent(new Event('zv-cercevede', { bubbles: true })), {
      passive: true,
    });

  const editable = 'input, textarea, [contenteditable]:not([contenteditable="false"])';
  addEventListener('contextmenu', (event) => {
    const { target } = event;
    const canPaste = target instanceof Element && target.closest(editable);
    if (!canPaste && !getSelection()?.toString()) event.preventDefault();
  });

  /** @param {MouseEvent} event */
  const followLink = (event) => {
    const link = event.target instanceof Element && event.target.closest('a[href], area[href]');
    if (event.defaultPrevented || !(link instanceof HTMLAnchorElement || link instanceof HTMLAreaElement))
      return;
    const staysHere = ['', '_self', '_parent', '_top'].includes(link.target);
    if (staysHere && event.button === 0 && !event.ctrlKey && !event.metaKey && !event.shiftKey) return;
    event.preventDefault();
    tell({ kind: 'open', url: link.href });
  };
  addEventListener('click', followLink);
  addEventListener('auxclick', followLink);
  addEventListener('zv-pencere', (event) => {
    if (event instanceof MessageEvent) tell({ kind: 'open', url: String(event.data) });
  });

  // Over the address of the link that the mouse touches the browser would cover the page's lower edge. So a link gives
  // its address up meanwhile; whatever else is done to it finds it whole.
  /** @type {{ link: HTMLAnchorElement, address: string } | null} */
  let touched = null;
  const giveBack = () => {
    if (!touched) return;
    const { link, address } = touched;
    touched = null;
    link.style.cursor = '';
    link.removeAttribute('role');
    if (!link.hasAttribute('href')) link.setAttribute('href', address);
  };
  addEventListener('mouseover', ({ target, buttons }) => {
    if (target instanceof Node && touched?.link.contains(target)) return;
    giveBack();
    const link = target instanceof Element && target.closest('a[href]:not([role])');
    if (!(link instanceof HTMLAnchorElement) || buttons || link === document.activeElement) return;
    touched = { link, address: link.getAttribute('href') ?? '' };
    link.style.cursor = 'pointer';
    link.setAttribute('role', 'link');
    link.removeAttribute('href');
  });
  for (const type of ['mousedown', 'keydown', 'focusin', 'blur', 'contextmenu'])
    addEventListener(type, giveBack, true);
  document.addEventListener('mouseleave', giveBack);

  // A file dropped beside a drop zone would replace the page.
  for (const type of /** @type {const} */ (['dragover', 'drop']))
    addEventListener(type, (event) => {
      if (!event.defaultPrevented && event.dataTransfer?.types.includes('Files')) event.preventDefault();
    });

  // The program judges every request for a web address. The others need no request, so they are stopped here.
  navigation.addEventListener('navigate', (event) => {
    const isWeb = /^https?:/.test(event.destination.url);
    if (!isWeb && event.downloadRequest === null) event.preventDefault();
  });

  const tellFocus = () =>
    setTimeout(() => tell({ kind: 'focus', focused: top?.document.hasFocus() ?? document.hasFocus() }));
  addEventListener('focus', tellFocus);
  addEventListener('blur', tellFocus);
}
