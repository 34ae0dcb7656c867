const texts = {
  /** no network, or nobody at the other end */
  unreached: 'The server cannot be reached.',
  /** by the signal of the request */
  ended: 'The request was ended.',
  cutOff: 'The answer broke off.',
  /** for as long as the request allows */
  silent: 'Nothing comes from the server any more.',
};

/** Why there is no answer, or not the whole of it. Phone and browser each have errors of their own for that. */
export class NoAnswer extends Error {
  name = 'NoAnswer';
  constructor(
    readonly why: keyof typeof texts,
    cause?: unknown,
  ) {
    super(texts[why], {cause});
  }
}
