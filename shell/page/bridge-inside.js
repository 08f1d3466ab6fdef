// The shell's half of the bridge, in a world of its own: it holds the binding, which the page never sees.
if (self !== top && parent === top) {
  // Both worlds see the same port object, and its events pass between them at once.
  const { port1: port } = new MessageChannel();
  port.addEventListener('cagri', (event) => {
    if (!(event instanceof MessageEvent)) return;
    const [id, json] = event.data;
    shellSend(`{"kind":"call","id":${Number(id)},"message":${json}}`);
  });
  /** @param {string} type @param {unknown} data */
  const give = (type, data) => port.dispatchEvent(new MessageEvent(type, { data }));
  globalThis.shellAnswer = (id, json) => give('yanit', [id, json]);
  globalThis.shellFetchAnswer = (id, address) => {
    fetch(address)
      .then((response) => response.text())
      .then(
        (json) => shellAnswer(id, json),
        () => shellAnswer(id),
      );
  };
  globalThis.shellEvent = (json) => give('olay', json);
  dispatchEvent(new MessageEvent('zv-kanal', { ports: [port] }));
}
