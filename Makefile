# make run     install what is missing, build the program and start it
# make install put the program below PREFIX (/usr/local), for all users
# make test    build with all checks on and run the tests
# make build   only build what the tests need
# make threads plays music and listens under the thread sanitizer
# make bench   print our times beside the bare cost of the same work
# make soak    the random tests, each for SECONDS instead of a moment
# make fuzz    damage what the program reads, led by the code that this reaches: each reader of fuzz/ for SECONDS
JOBS ?= $(shell tools/jobs)
SECONDS ?= 60
PREFIX ?= /usr/local

CHECK = build/check
RELEASE = build/release
WATCHED = build/threads
FUZZED = build/fuzz

run: release
	$(RELEASE)/quillet $(FILES)

release: $(RELEASE)/build.ninja
	@tools/check-floors && tools/check-names && tools/check-records && tools/check-texts
	@cmake --build $(RELEASE) -j $(JOBS) --target quillet

# What is built belongs to the person who called sudo, also what an earlier sudo left to root.
BUILDER = $(filter $(shell stat -c %U .),$(SUDO_USER))
install:
	@tools/install packages
	@$(if $(BUILDER),mkdir -p build && chown -R $(BUILDER): build && sudo -u $(BUILDER)) $(MAKE) --no-print-directory release JOBS=$(JOBS)
	@cmake --install $(RELEASE) --prefix $(PREFIX) >/dev/null
	@rm -f $(RELEASE)/install_manifest.txt
	@[ -n "$(DESTDIR)" ] || { update-mime-database $(PREFIX)/share/mime; update-desktop-database $(PREFIX)/share/applications; } 2>/dev/null || true

build: $(CHECK)/build.ninja
	@tools/check-floors && tools/check-names && tools/check-records && tools/check-texts
	@cmake --build $(CHECK) -j $(JOBS)

test: build
	@ctest --test-dir $(CHECK) -j $(JOBS) --output-on-failure --no-tests=error $(if $(ONLY),-R $(ONLY))

soak: build
	@QUILLET_SOAK=$(SECONDS) ctest --test-dir $(CHECK) -j $(JOBS) --output-on-failure --timeout 7200 $(if $(ONLY),-R $(ONLY))

threads: $(WATCHED)/build.ninja
	@TSAN_OPTIONS=exitcode=0 cmake --build $(WATCHED) -j $(JOBS) --target test-threads
	@QT_QPA_PLATFORM=offscreen LC_ALL=C.UTF-8 TSAN_OPTIONS="suppressions=tests/races die_after_fork=0" $(WATCHED)/test-threads --gtest_brief=1

fuzz: $(FUZZED)/build.ninja
	@cmake --build $(FUZZED) -j $(JOBS) --target fuzz
	@tools/run-fuzz $(FUZZED) $(SECONDS) $(JOBS) '$(ONLY)'

bench: $(RELEASE)/build.ninja
	@tools/install packages test-packages && cmake $(RELEASE) >/dev/null
	@tools/check-floors && tools/check-names && tools/check-records && tools/check-texts
	@cmake --build $(RELEASE) -j $(JOBS) --target benches
	@tools/run-benches $(RELEASE)/bench-*$(ONLY)

$(CHECK)/build.ninja: CMakeLists.txt tools/packages tools/test-packages
	@tools/install packages test-packages
	@cmake -G Ninja -S . -B $(CHECK) -DCHECKING=ON >/dev/null

$(RELEASE)/build.ninja: CMakeLists.txt tools/packages
	@tools/install packages
	@cmake -G Ninja -S . -B $(RELEASE) -DCHECKING=OFF >/dev/null

$(WATCHED)/build.ninja: CMakeLists.txt tools/packages tools/test-packages
	@tools/install packages test-packages
	@cmake -G Ninja -S . -B $(WATCHED) -DCHECKING=OFF -DTHREADS=ON >/dev/null

$(FUZZED)/build.ninja: CMakeLists.txt tools/packages tools/test-packages tools/fuzz-packages
	@tools/install packages test-packages fuzz-packages
	@cmake -G Ninja -S . -B $(FUZZED) -DCHECKING=OFF -DFUZZ=ON -DCMAKE_CXX_COMPILER=clang++-19 >/dev/null

clean:
	rm -rf build

.PHONY: run release install build test soak threads fuzz bench clean
