/** The answer to a request that must not be done; its message is meant for the user. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly status = 400,
  ) {
    super(message)
  }
}

/** What was refused of several things that were asked for at once. It is returned, not thrown, and the others stand. */
export class PartRefused extends Refusal {}
