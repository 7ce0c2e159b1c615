// The least that a client can be: what its own share of a start is measured against.
import { app, BrowserWindow } from 'electron'

app.setPath('userData', process.env.CLIENT_DATA)
await app.whenReady()
await new BrowserWindow().loadURL('data:text/html,<form><input name="username"></form>')
