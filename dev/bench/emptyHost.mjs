// A minimal client, for comparing start time and idle CPU usage.
import { app, BrowserWindow, Tray } from 'electron'

app.setPath('userData', process.env.CLIENT_DATA)
await app.whenReady()
await new BrowserWindow().loadURL('data:text/html,<form><input name="username" autofocus></form>')
new Tray('')
