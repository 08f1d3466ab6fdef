// The shell's half of the bridge, in a world of its own: it holds the binding, which the page never sees.
if (self !== top && parent === top) {
  // Both worlds see the same port object, and its events pass between them at once.
  const { port1: port } = new MessageChannel();
  port.addEventListener('cagri', (event) => {
    if (!(event instanceof MessageEvent)) return;
    const [id, json] = event.data;
    shellSend(`{"kind":"call","id":${Number(id)},"message":${json}}`);
  });
  port.addEventListener('liste', (event) => {
    if (!(event instanceof MessageEvent)) return;
    const [id, part, field, json] = event.data;
    shellSend(
      `{"kind":"items","id":${Number(id)},"part":${JSON.stringify(part)},"field":${JSON.stringify(field)},"items":${json}}`,
    );
  });
  /** @param {string} type @param {unknown} data */
  const give = (type, data) => port.dispatchEvent(new MessageEvent(type, { data }));
  globalThis.shellAnswer = (id, json) => give('yanit', [id, json]);
  // One piece after the other: the program would have to write them all at once.
  globalThis.shellFetchAnswer = async (id, address, pieces) => {
    let json = '';
    try {
      for (let piece = 0; piece < pieces; piece++) json += await (await fetch(`${address}/${piece}`)).text();
    } catch {
      shellAnswer(id);
      return;
    }
    shellAnswer(id, json);
  };
  globalThis.shellEvent = (json) => give('olay', json);
  dispatchEvent(new MessageEvent('zv-kanal', { ports: [port] }));
}
