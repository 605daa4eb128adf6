// What the bench uses of the two subtitle parsers that it races against. They bring no types.

declare module 'node-webvtt' {
  export function parse(text: string): { cues: unknown[] };
}

declare module 'videojs-vtt.js' {
  interface Parser {
    oncue: () => void;
    parse(text: string): void;
    flush(): void;
  }
  export const WebVTT: { Parser: new (window: Window, decoder: unknown) => Parser; StringDecoder(): unknown };
}
