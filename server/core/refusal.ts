/** Thrown to refuse a request. The client shows the message to the user. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly status = 400,
  ) {
    super(message)
  }
}

/** Returned, not thrown, when some items of a batch were refused. The changes of the other items are kept. */
export class PartRefused extends Refusal {}
