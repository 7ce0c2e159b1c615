// The least that a client can be: what its own share of a start, and of an idle hour, is measured against.
import { app, BrowserWindow, Tray } from 'electron'

app.setPath('userData', process.env.CLIENT_DATA)
await app.whenReady()
await new BrowserWindow().loadURL('data:text/html,<form><input name="username" autofocus></form>')
new Tray('')
