/** The part of a browser's 2D canvas with which texts are drawn into pixels. */
export type DrawingContext = Pick<
  CanvasRenderingContext2D,
  | 'imageSmoothingEnabled'
  | 'font'
  | 'fillStyle'
  | 'textAlign'
  | 'shadowColor'
  | 'shadowOffsetX'
  | 'shadowOffsetY'
  | 'clearRect'
  | 'fillText'
  | 'measureText'
  | 'getImageData'
  | 'putImageData'
>;

export interface Canvas {
  create(width: number, height: number): DrawingContext;
  /** `path` is a font file of the files door; `name` is what `font` calls it. */
  registerFont(path: string, name: string): Promise<void>;
  fontNames(): string[];
}
