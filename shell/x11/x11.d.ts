/** Types for the part of the npm package `x11` that the shell uses; the package ships none. */
declare module 'x11' {
  // Check `error` first: `reply` is typed as `T` even when the request failed.
  type Reply<T> = (error: Error | null, reply: T) => void
  export type Rectangle = [x: number, y: number, width: number, height: number]

  // One shape serves every kind of event, so the compiler lets a handler read fields that its
  // event does not carry. Tell events apart by `name` before relying on the rest.
  export interface XEvent {
    name: string
    wid: number
    /** In a ConfigureNotify, the window that changed. `wid` is the one that hears of it. */
    wid1: number
    parent: number
    window?: number
    x: number
    y: number
    width: number
    height: number
    /**
     * May arrive as a number, so test it for truthiness; `=== true` would miss a 1.
     */
    overrideRedirect: boolean | number
    atom: number
    message_type: number
    data: number[]
    detail: number
    mode: number
    state: number
    time: number
    keycode: number
    /** The modifiers and mouse buttons that were held. */
    buttons: number
    owner: number
    requestor: number
    selection: number
    target: number
    /**
     * In a SelectionNotify, 0 means that the owner could not convert the selection.
     */
    property: number
  }

  export interface XClient {
    on(event: 'event', listener: (event: XEvent) => void): this
    /**
     * Requests without a callback report their failures here, some time after the call has
     * returned.
     */
    on(event: 'error', listener: (error: Error) => void): this
    on(event: 'end', listener: () => void): this
    require(extension: 'res', callback: Reply<ResourceExtension>): void
    require(extension: 'shape', callback: Reply<ShapeExtension>): void
    require(extension: 'randr', callback: Reply<RandrExtension>): void
    require(extension: 'xinput', callback: Reply<InputExtension>): void
    terminate(): void
    AllocID(): number
    /** Completes when the X server has processed all earlier requests. */
    sync(): Promise<void>
    InternAtom(onlyIfExists: boolean, name: string, callback: Reply<number>): void
    GetAtomName(atom: number, callback: Reply<string>): void
    /**
     * The caller picks `id`, taking it from `AllocID`. The window stays invisible until
     * `MapWindow`.
     */
    CreateWindow(
      id: number,
      parent: number,
      x: number,
      y: number,
      width: number,
      height: number,
      borderWidth: number,
      depth: number,
      windowClass: number,
      visual: number,
      values: { eventMask?: number; backgroundPixmap?: number; overrideRedirect?: boolean },
    ): void
    /**
     * Attributes left out keep their values, but `eventMask` replaces this client's whole earlier
     * mask on the window, so pass the old bits along with new ones.
     */
    ChangeWindowAttributes(
      id: number,
      values: { eventMask?: number; backgroundPixmap?: number; overrideRedirect?: boolean },
    ): void
    DestroyWindow(id: number): void
    ReparentWindow(id: number, parent: number, x: number, y: number): void
    MapWindow(id: number): void
    UnmapWindow(id: number): void
    ConfigureWindow(
      id: number,
      values: { x?: number; y?: number; width?: number; height?: number; stackMode?: number },
    ): void
    ChangeProperty(mode: number, id: number, name: number, type: number, format: number, data: Buffer | number[]): void
    DeleteProperty(id: number, name: number): void
    /**
     * `offset` and `length` count units of four bytes whatever the property's format: a length of
     * 1024 reads up to 4096 bytes. A property that does not exist is no error; it replies with
     * type 0 and empty data.
     */
    GetProperty(
      remove: number,
      id: number,
      name: number,
      type: number,
      offset: number,
      length: number,
      callback: Reply<{ type: number; format: number; data: Buffer }>,
    ): void
    TranslateCoordinates(
      from: number,
      to: number,
      x: number,
      y: number,
      callback: Reply<{ destX: number; destY: number }>,
    ): void
    QueryPointer(id: number, callback: Reply<{ rootX: number; rootY: number; keyMask: number }>): void
    SetInputFocus(id: number, revertTo: number): void
    SetSelectionOwner(id: number, selection: number): void
    /**
     * The converted data does not come back from this call. A SelectionNotify event tells when it
     * can be read from `property`.
     */
    ConvertSelection(id: number, selection: number, target: number, property: number, time: number): void
    /**
     * The outer array starts at `first`: with `first` 8, keycode 38 is at index 30.
     */
    GetKeyboardMapping(first: number, count: number, callback: Reply<number[][]>): void
    /**
     * Holds one bit for each keycode: keycode 38 is bit 6 of byte 4, as 38 = 4 × 8 + 6.
     */
    QueryKeymap(callback: Reply<Buffer>): void
    /**
     * Modifiers must match exactly, so a grab without Caps Lock does not fire while it is on; each
     * combination needs its own grab. The reply is empty, and only `error` tells whether the grab
     * succeeded.
     */
    GrabKey(
      id: number,
      ownerEvents: number,
      modifiers: number,
      keycode: number,
      pointerMode: number,
      keyboardMode: number,
      callback: Reply<null>,
    ): void
    /**
     * Takes the keycode before the modifiers, the reverse of `GrabKey`. Both are numbers, so the
     * compiler does not notice a swap.
     */
    UngrabKey(id: number, keycode: number, modifiers: number): void
    UngrabKeyboard(time: number): void
    SendEvent(id: number, propagate: number, eventMask: number, event: object): void
    /**
     * `destination` receives the event, while `id` is the window that the message is about; the
     * two can differ.
     */
    SendClientMessage(
      destination: number,
      id: number,
      type: number,
      format: number,
      data: number[],
      eventMask?: number,
    ): void
  }

  export interface ResourceExtension {
    ClientIdMask: { LocalClientPID: number }
    QueryClientIds(specs: { client: number; mask: number }[], callback: Reply<{ value: number[] }[]>): void
  }

  export interface ShapeExtension {
    Kind: { Bounding: number; Input: number }
    Op: { Set: number; Intersect: number }
    /**
     * Setting the `Input` kind to an empty list lets the pointer through the whole window.
     */
    Rectangles(operation: number, kind: number, id: number, x: number, y: number, rectangles: Rectangle[]): void
    /**
     * A `bitmap` of 0 with `Set` removes the shape and restores the default rectangle.
     */
    Mask(operation: number, kind: number, id: number, x: number, y: number, bitmap: number): void
  }

  export interface RandrExtension {
    SelectInput(id: number, mask: number): void
    GetScreenResourcesCurrent(id: number, callback: Reply<{ outputs: number[]; config_timestamp: number }>): void
    /**
     * A `crtc` of 0 means the output is showing nothing, so there is no geometry to ask
     * `GetCrtcInfo` for.
     */
    GetOutputInfo(
      output: number,
      time: number,
      callback: Reply<{ crtc: number; connection: number; name: string }>,
    ): void
    GetCrtcInfo(
      crtc: number,
      time: number,
      callback: Reply<{ x: number; y: number; width: number; height: number }>,
    ): void
    GetOutputPrimary(id: number, callback: Reply<number>): void
  }

  export interface InputExtension {
    AllMasterDevices: number
    EventMask: { RawMotion: number }
    /** Must be called before any other request. */
    XIQueryVersion(major: number, minor: number, callback: Reply<unknown>): void
    XISelectEvents(id: number, selection: { deviceId: number; mask: number }): void
  }

  export interface XDisplay {
    client: XClient
    screen: { root: number; pixel_width: number; pixel_height: number }[]
  }

  const x11: {
    /**
     * Each value is a bit flag; combine them with `|` for an `eventMask`.
     */
    eventMask: Record<'StructureNotify' | 'SubstructureNotify' | 'SubstructureRedirect' | 'PropertyChange', number>
    createClient(options: { display?: string }, callback: Reply<XDisplay>): void
  }
  export default x11
}
