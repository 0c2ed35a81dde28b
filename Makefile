# make run     install what is missing, build the program and start it
# make install put the program below PREFIX (/usr/local), for all users
# make test    build with all checks on and run the tests
# make build   only build what the tests need
# make bench   print our times beside the bare cost of the same work
# make soak    the random and fuzzing tests, each for SECONDS instead of a moment
JOBS ?= $(shell tools/jobs)
SECONDS ?= 60
PREFIX ?= /usr/local

CHECK = build/check
RELEASE = build/release

run: release
	$(RELEASE)/quillet $(FILES)

release: $(RELEASE)/build.ninja
	@tools/check-floors && tools/check-names && tools/check-texts
	@cmake --build $(RELEASE) -j $(JOBS) --target quillet

install: release
	@cmake --install $(RELEASE) --prefix $(PREFIX) >/dev/null
	@[ -n "$(DESTDIR)" ] || { update-mime-database $(PREFIX)/share/mime; update-desktop-database $(PREFIX)/share/applications; } 2>/dev/null || true

build: $(CHECK)/build.ninja
	@tools/check-floors && tools/check-names && tools/check-texts
	@cmake --build $(CHECK) -j $(JOBS)

test: build
	@ctest --test-dir $(CHECK) -j $(JOBS) --output-on-failure --no-tests=error $(if $(ONLY),-R $(ONLY))

soak: build
	@QUILLET_SOAK=$(SECONDS) ctest --test-dir $(CHECK) -j $(JOBS) --output-on-failure --timeout 7200 $(if $(ONLY),-R $(ONLY))

bench: $(RELEASE)/build.ninja
	@tools/install packages test-packages && cmake $(RELEASE) >/dev/null
	@tools/check-floors && tools/check-names && tools/check-texts
	@cmake --build $(RELEASE) -j $(JOBS) --target benches
	@tools/run-benches $(RELEASE)/bench-*$(ONLY)

$(CHECK)/build.ninja: CMakeLists.txt tools/packages tools/test-packages
	@tools/install packages test-packages
	@cmake -G Ninja -S . -B $(CHECK) -DCHECKING=ON >/dev/null

$(RELEASE)/build.ninja: CMakeLists.txt tools/packages
	@tools/install packages
	@cmake -G Ninja -S . -B $(RELEASE) -DCHECKING=OFF >/dev/null

clean:
	rm -rf build

.PHONY: run release install build test soak bench clean
