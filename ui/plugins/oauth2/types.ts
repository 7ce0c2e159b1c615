/** A web application, as users see it. */
export interface Oauth2 {
  clientId: string
  clientName: string
  clientLogo: string
  /** The scopes, separated by commas. */
  scope: string
  /** The address that the window opens after the user's consent. */
  callbackUrl: string
}

/** A web application, as administrators see it. Never log it: it has a secret. */
export interface OauthClient extends Oauth2 {
  id: string
  clientSecret: string
}
