/** One table of an IndexedDB database, key to value. */
export interface Table<Value> {
  get(key: string): Promise<Value | undefined>
  entries(): Promise<[string, Value][]>
  /** Settles when the value is on the disk. */
  put(key: string, value: Value): Promise<void>
  delete(key: string): Promise<void>
}

export async function openTable<Value>(database: string, name: string): Promise<Table<Value>> {
  let db = await connect(database, name)

  /** Phones cut the connection of an app that lay in the background for long: then it takes a new one. */
  async function begin<Result>(work: () => Promise<Result>): Promise<Result> {
    try {
      return await work()
    } catch (error) {
      if ((error as DOMException).name !== 'InvalidStateError') throw error
      db = await connect(database, name)
      return work()
    }
  }
  const read = <Result>(work: (store: IDBObjectStore) => Promise<Result>) =>
    begin(async () => work(db.transaction(name, 'readonly').objectStore(name)))
  const write = (work: (store: IDBObjectStore) => void) =>
    begin(
      () =>
        new Promise<void>((resolve, reject) => {
          const change = db.transaction(name, 'readwrite', { durability: 'strict' })
          change.oncomplete = () => resolve()
          change.onabort = () => reject(change.error)
          work(change.objectStore(name))
          // Without waiting for the next turn: a page that is being closed may not get one.
          change.commit()
        }),
    )

  return {
    get: (key) => read((store) => result<Value | undefined>(store.get(key))),
    entries: () =>
      read(async (store) => {
        const [keys, values] = await Promise.all([result(store.getAllKeys()), result<Value[]>(store.getAll())])
        return keys.map((key, at) => [String(key), values[at]!])
      }),
    put: (key, value) => write((store) => store.put(value, key)),
    delete: (key) => write((store) => store.delete(key)),
  }
}

async function connect(database: string, name: string): Promise<IDBDatabase> {
  const opening = indexedDB.open(database, 1)
  opening.onupgradeneeded = () => opening.result.createObjectStore(name)
  const db = await result(opening)
  // A later version of the app, open in another tab, may need to change the database.
  db.onversionchange = () => db.close()
  return db
}

function result<Value>(request: IDBRequest<Value>): Promise<Value> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })
}
