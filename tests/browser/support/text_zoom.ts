// The text zoom of an Android web view, which the browsers of the tests lack: every font size and line height grows,
// and no other measure.

const zoomSheets = (factor: number): void => {
  const declarations = /([;{]\s*)([\w-]+)(\s*:)([^;{}]+)/g;
  const measuresText = /^(font|font-size|line-height)$/;
  const timesPixels = (value: string) =>
    value
      .replace(/([\d.]+)px/g, (_, size: string) => `${Number(size) * factor}px`)
      // All variables that stand for a length there.
      .replace(/var\(--(t-\w+|touch|[\w-]+-size)\)/g, (length) => `calc(${length} * ${factor})`);
  // Other lengths in em go by the size before the zoom.
  const perEm = (value: string) => value.replace(/([\d.]+)em\b/g, (_, size: string) => `${Number(size) / factor}em`);
  const zoom = (text: string): string =>
    text.replace(
      declarations,
      (_, before: string, name: string, colon: string, value: string) =>
        before + name + colon + (measuresText.test(name) ? timesPixels(value) : perEm(value)),
    );
  const zoomed = new WeakSet<Node>();
  new MutationObserver((changes) => {
    for (const node of changes.flatMap(({ addedNodes }) => Array.from(addedNodes))) {
      if (!(node instanceof HTMLStyleElement) || zoomed.has(node)) continue;
      zoomed.add(node);
      node.textContent = zoom(node.textContent!);
    }
  }).observe(document, { childList: true, subtree: true });
};

/** An `initScript` for a device whose text is that many times as large. */
export const textZoom = (factor: number): string => `(${String(zoomSheets)})(${factor})`;
