/*
 * Runs the program's main window over the browser's debugging protocol: an outer document with the
 * menu bar and, in a frame, the program's page. open() registers its listeners first, then runs
 * the set-up and the first load side by side. Requests go through #answer; messages from the
 * shell's scripts arrive over a binding in #receive, which passes calls to the bridge and returns
 * each answer under the call's id, in a script or as pieces to fetch. The id in #programFrame ties
 * this together: it decides whose calls count and where scripts and events go.
 */
import { setTimeout as wait } from 'node:timers/promises';
import type { Protocol } from 'devtools-protocol';
import { EngineClosedError } from '../engine/connection.ts';
import type { Engine } from '../engine/engine.ts';
import type { MainWindow, MainWindowOptions, Menu, SchemeResponse, Size, WindowCrash } from '../types.ts';
import { jsonInPieces } from './json-in-pieces.ts';
import type { Area, CallMessage, ListItems, MenuView, PageMessage } from './messages.ts';
import { Page } from './page.ts';
import { PageErrors } from './page-errors.ts';
import { framePage, mainWindowScripts } from './page-scripts.ts';
import { answerRequests, toPage, toProgram } from './requests.ts';

const FRAME_PATH = '/.pencere';
/** A longer answer is fetched by the page: that takes a third of the time of handing it over in a script. */
const LONGEST_HANDED_ANSWER = 50_000;

/** An engine may keep its answers back while a page is on its way, and would then never get ready for it. */
const LONGEST_WAIT_FOR_SET_UP_MS = 1000;

/**
 * Click handlers stay behind, as they can't travel as JSON. Separators keep their places, so the
 * indexes in a 'menu' message still fit the program's own list.
 */
const viewOf = ({ label, items }: Menu): MenuView => ({
  label,
  items: items.map((item) =>
    item === 'separator' ? item : { label: item.label, accelerator: item.accelerator },
  ),
});

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null;

/**
 * The program's page stands in a frame of the window's own document, below the menu bar. Only that frame has the
 * bridge; frames that the page opens itself have none.
 */
export class ProgramWindow extends Page implements MainWindow {
  readonly #options: MainWindowOptions;
  readonly #frameUrl: string;
  /** Pieces of answers that wait to be fetched, by their address. */
  readonly #longAnswers = new Map<string, string>();
  /** They came ahead of their calls. */
  readonly #items = new Map<number, ListItems[]>();
  /**
   * Listeners stay for good and are called at every load. The resolvers that #load adds are called
   * again too, which does nothing to a settled promise.
   */
  readonly #onLoaded: (() => void)[] = [];
  readonly #errors: PageErrors;
  /** No document is shown before the shell's scripts and refusals are in place. */
  #setUp: Promise<unknown> = Promise.resolve();
  #programFrame = '';
  #loaded = false;
  #menu: readonly Menu[] = [];
  #focused = false;

  constructor(engine: Engine, options: MainWindowOptions) {
    super(engine);
    this.#options = options;
    this.#errors = new PageErrors(this.session);
    this.#frameUrl = new URL(FRAME_PATH, toPage(options.url)).href;
  }

  async open(): Promise<void> {
    const { session, targetId } = this;
    session.on('Page.frameAttached', ({ frameId, parentFrameId }) => {
      if (parentFrameId === targetId) this.#programFrame = frameId;
    });
    // A new document in the frame numbers its calls from the start, so pieces and items left by
    // the old one could otherwise be taken for its own.
    session.on('Page.frameNavigated', ({ frame }) => {
      if (frame.id !== this.#programFrame) return;
      this.#longAnswers.clear();
      this.#items.clear();
    });
    session.on('Page.frameStoppedLoading', ({ frameId }) => {
      if (frameId !== this.#programFrame) return;
      this.#loaded = true;
      // The browser may have loaded the whole window anew.
      this.#drawMenu();
      for (const listener of this.#onLoaded) listener();
    });
    session.on('Runtime.bindingCalled', ({ payload, executionContextId }) => {
      this.#receive(JSON.parse(payload), executionContextId);
    });
    // In a window that nobody sees nobody can answer the browser's question.
    if (!this.#options.show)
      session.on('Page.javascriptDialogOpening', () => {
        session.send('Page.handleJavaScriptDialog', { accept: true }).catch(() => {});
      });
    // Kept as a promise and not awaited here, because #framePage and #load have to wait for the
    // same set-up while it runs.
    this.#setUp = Promise.all([
      this.watch(mainWindowScripts(this.#options.bridgeScript)),
      session.send('Log.enable'),
      // An empty list refuses every permission to every page.
      this.engine.root.send('Browser.grantPermissions', { permissions: [] }),
    ]);
    // The page is asked for before the set-up is through: its process then starts beside that of the blank page.
    await Promise.all([
      this.#setUp,
      answerRequests(session, (request) => this.#answer(request)).then(() => this.#load()),
    ]);
    await this.comeIntoView();
  }

  /**
   * The listener is added before the navigation, or a quick load could be missed. If the first
   * attempt fails, a second follows once the set-up is through. The race with pageClosed keeps a
   * window closed meanwhile from leaving this waiting for ever.
   */
  async #load(): Promise<void> {
    const loaded = new Promise<void>((resolve) => this.#onLoaded.push(resolve));
    if (!(await this.goTo(this.#frameUrl))) await this.#setUp.then(() => this.goTo(this.#frameUrl));
    await Promise.race([loaded, this.engine.pageClosed]);
  }

  /**
   * Makes the inherited run() and reload() work on the program's frame instead of the outer
   * document. It is empty until the frame is attached, and run() then fails because no context is
   * found.
   */
  override get mainFrame(): string {
    return this.#programFrame;
  }

  async #answer({
    request: { url, method, headers },
    resourceType,
    frameId,
  }: Protocol.Fetch.RequestPausedEvent): Promise<SchemeResponse | null> {
    const { policy } = this.#options;
    // The outer document gets its own address and nothing else; its styles and icon are written
    // into it.
    if (frameId === this.targetId) return url === this.#frameUrl ? this.#framePage() : null;
    // A piece is given out once and then forgotten, so memory holds only answers that are still to
    // be fetched.
    const answer = frameId === this.#programFrame && this.#longAnswers.get(url);
    if (answer) {
      this.#longAnswers.delete(url);
      return { status: 200, headers: {}, body: answer };
    }
    const address = toProgram(url);
    if (resourceType === 'Document' && !policy.allowNavigation(address)) return null;
    return policy.answer({ url: address, method, headers });
  }

  /**
   * Waiting without end could lock up: the engine may hold back the set-up's answers until this
   * very request is settled. After a second null ends the wait, and #load navigates again when the
   * set-up is done. The timer doesn't keep the process alive.
   */
  async #framePage(): Promise<SchemeResponse | null> {
    const tooLate = wait(LONGEST_WAIT_FOR_SET_UP_MS, null, { ref: false });
    return Promise.race([this.#setUp.then(() => framePage(this.#options)), tooLate]);
  }

  #receive(message: PageMessage, contextId: number): void {
    switch (message.kind) {
      case 'call':
        if (this.frameOf(contextId) === this.#programFrame)
          this.#answerCall(message.id, this.#whole(message), contextId);
        return;
      // Items for the same call, part and field are joined in order of arrival: [1, 2] and then
      // [3] become [1, 2, 3]. They wait here until the call with that id comes.
      case 'items': {
        if (this.frameOf(contextId) !== this.#programFrame) return;
        const lists = this.#items.get(message.id) ?? [];
        const list = lists.find(({ part, field }) => part === message.part && field === message.field);
        if (list) list.items.push(...message.items);
        else this.#items.set(message.id, [...lists, message]);
        return;
      }
      case 'open':
        this.#options.policy.onNewWindow(toProgram(message.url));
        return;
      // The optional steps cover an index from a bar drawn before the menu was replaced by a
      // shorter one.
      case 'menu': {
        const item = this.#menu[message.menu]?.items[message.item];
        if (item && item !== 'separator') item.click();
        return;
      }
      case 'accelerator':
        for (const item of this.#menu.flatMap(({ items }) => items))
          if (item !== 'separator' && item.accelerator === message.accelerator) item.click();
        return;
      case 'focus':
        this.#focused = message.focused;
        return;
      case 'resized':
        this.#keepMinimumSize(message.screen);
        return;
      // Adding a kind to PageMessage without a case here fails type checking; at run time an
      // unknown kind does nothing.
      default:
        message satisfies never;
    }
  }

  /**
   * Puts the collected lists into the message itself. Only fields that the message already has are
   * filled, and names it merely inherits are passed over. The lists are dropped even if none
   * fitted.
   */
  #whole({ id, message }: { id: number; message: CallMessage }): CallMessage {
    for (const { part, field, items } of this.#items.get(id) ?? []) {
      const fields = Object.hasOwn(message, part) && message[part];
      if (isRecord(fields) && Object.hasOwn(fields, field)) fields[field] = items;
    }
    this.#items.delete(id);
    return message;
  }

  /**
   * A rejected call and an answer that can't be written as JSON both become null, which the page
   * is told as an id without an answer.
   */
  async #answerCall(id: number, message: unknown, contextId: number): Promise<void> {
    const answer = await this.#options
      .onBridgeCall(message, toProgram(this.addressOf(this.#programFrame)))
      .then(jsonInPieces)
      .catch(() => null);
    // The answer goes to the very document that asked: one loaded meanwhile counts its own calls from the start.
    await this.#handAnswer(contextId, id, answer).catch(() => {});
  }

  /**
   * An empty list means the answer was undefined and is handed over as the text null. A single
   * piece of 50,000 characters still goes in the script; one of 60,000 for call 7 is stored under
   * the frame's address plus /7/0 and announced with a count of 1.
   */
  #handAnswer(contextId: number, id: number, answer: readonly string[] | null): Promise<void> {
    if (!answer) return this.tellShell(contextId, 'shellAnswer', id);
    const [whole = 'null', ...rest] = answer;
    if (!rest.length && whole.length <= LONGEST_HANDED_ANSWER)
      return this.tellShell(contextId, 'shellAnswer', id, whole);
    const address = `${this.#frameUrl}/${id}`;
    for (const [index, piece] of answer.entries()) this.#longAnswers.set(`${address}/${index}`, piece);
    return this.tellShell(contextId, 'shellFetchAnswer', id, address, answer.length);
  }

  get focused(): boolean {
    return this.#focused;
  }

  get menu(): readonly Menu[] {
    return this.#menu;
  }

  setMenu(menus: readonly Menu[]): void {
    this.#menu = menus;
    this.#drawMenu();
  }

  /**
   * Fails while the outer document has no shell context yet. That is ignored, since the menu is
   * drawn again when the program's frame has loaded.
   */
  #drawMenu(): void {
    this.callShell('shellMenu', this.#menu.map(viewOf)).catch(() => {});
  }

  async size(): Promise<Size> {
    const { width = 0, height = 0 } = (await this.window()).bounds;
    return { width, height };
  }

  contentSize(): Promise<Size> {
    return this.run<Size>('({ width: innerWidth, height: innerHeight })');
  }

  /**
   * Each side is raised on its own: with a least size of 800 by 600, a wish for 500 by 700 gives
   * 800 by 700.
   */
  async setSize({ width, height }: Size): Promise<void> {
    const { minSize } = this.#options;
    await this.#setBounds({
      width: Math.max(width, minSize.width),
      height: Math.max(height, minSize.height),
    });
  }

  async #setBounds(bounds: Protocol.Browser.Bounds): Promise<void> {
    const { windowId } = await this.window();
    await this.engine.root.send('Browser.setWindowBounds', { windowId, bounds });
  }

  /** The browser has no least size for its windows, so one that was made too small grows back. */
  async #keepMinimumSize(screen: Size): Promise<void> {
    const { minSize } = this.#options;
    const { width = 0, height = 0, windowState } = (await this.window()).bounds;
    // The least size is capped by the screen, or a window on a small display would be pushed
    // beyond it. With a minimum of 1400 by 700 on a screen of 1280 by 720, the limit is 1280 by
    // 700.
    const least = {
      width: Math.min(minSize.width, screen.width),
      height: Math.min(minSize.height, screen.height),
    };
    // Maximized, minimized and full-screen windows are left as they are.
    if (windowState === 'normal' && (width < least.width || height < least.height))
      await this.#setBounds({ width: Math.max(width, least.width), height: Math.max(height, least.height) });
  }

  zoom(change: 'in' | 'out' | 'reset'): Promise<void> {
    return this.callShell('shellZoom', change);
  }

  async toggleFullScreen(): Promise<void> {
    const isFull = (await this.window()).bounds.windowState === 'fullscreen';
    await this.#setBounds({ windowState: isFull ? 'normal' : 'fullscreen' });
  }

  async openDeveloperTools(): Promise<void> {
    await this.engine.root.send('Target.openDevTools', { targetId: this.targetId });
  }

  /**
   * Page.close lets the page's beforeunload handlers run, unlike close(), which ends the engine.
   * The window may be gone before the reply comes, so a failure is ignored.
   */
  async askToClose(): Promise<void> {
    await this.session.send('Page.close').catch(() => {});
  }

  /**
   * A crashed page has no context in which location.reload() could run, so the whole window is
   * navigated anew. Otherwise only the program's frame reloads.
   */
  override async reload(): Promise<void> {
    if (this.crashed) await this.#load();
    else await super.reload();
  }

  override async capturePng(): Promise<Uint8Array> {
    const { data } = await this.session.send('Page.captureScreenshot', {
      format: 'png',
      clip: { ...(await this.callShell<Area>('shellContentArea')), scale: 1 },
    });
    return Buffer.from(data, 'base64');
  }

  /**
   * A listener that comes after the first load is called at once, and again at each later load.
   */
  onLoaded(listener: () => void): void {
    this.#onLoaded.push(listener);
    if (this.#loaded) listener();
  }

  onPageError(listener: (text: string) => void): void {
    this.#errors.listen(listener);
  }

  /**
   * The root connection reports crashes of other targets too, hence the comparison. An exit code
   * of 0 counts as an ordinary end of the browser.
   */
  onCrashed(listener: (crash: WindowCrash) => void): void {
    this.engine.root.on('Target.targetCrashed', ({ targetId, status, errorCode }) => {
      if (targetId === this.targetId) listener({ process: 'renderer', reason: status, exitCode: errorCode });
    });
    this.engine.exited.then((exitCode) => {
      if (exitCode !== 0) listener({ process: 'browser', reason: 'crashed', exitCode });
    });
  }

  /**
   * An event is dropped, not queued, while the frame has no shell context, as during loading. The
   * JSON goes over as one string argument, which tellShell quotes again.
   */
  send(event: string, payload: Record<string, unknown>): void {
    const json = JSON.stringify({ event, payload });
    const contextId = this.contextOf(this.#programFrame, true);
    if (contextId) this.tellShell(contextId, 'shellEvent', json).catch(() => {});
  }
}

/** A window that the user closes while it still comes up is given as a closed one. */
export async function openMainWindow(engine: Engine, options: MainWindowOptions): Promise<ProgramWindow> {
  const window = new ProgramWindow(engine, options);
  // Other failures, such as a browser policy that blocks the page, still reach the caller.
  await window.open().catch((error) => {
    if (!(error instanceof EngineClosedError)) throw error;
  });
  return window;
}
